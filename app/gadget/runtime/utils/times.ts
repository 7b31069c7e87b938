import dayjs from 'dayjs'

const SECOND = 1000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE
const DAY = 24 * HOUR

/** A moment by its day: "今天 09:30", "昨天 09:30", "03-05 09:30", and with the year when that is another one. */
export function formatTimeStrForChatChannel(time: number): string {
  const moment = dayjs(time)
  const now = dayjs()
  if (moment.isSame(now, 'day')) return moment.format('[今天] HH:mm')
  if (moment.add(1, 'day').isSame(now, 'day')) return moment.format('[昨天] HH:mm')
  return moment.format(moment.isSame(now, 'year') ? 'MM-DD HH:mm' : 'YYYY-MM-DD HH:mm')
}

/** The same, but minutes within the last hour. */
export function formatTimeStr(time: number): string {
  const age = Date.now() - time
  if (age < MINUTE) return '刚刚'
  return age < HOUR ? `${Math.floor(age / MINUTE)}分钟前` : formatTimeStrForChatChannel(time)
}

const two = (value: number) => String(value).padStart(2, '0')

/** What is left of a time, for a countdown: "2天 01:02:03", "01:02:03" or "02:03". */
export function formatMS(duration: number): string {
  const seconds = Math.ceil(duration / SECOND)
  const hours = Math.floor(seconds / 3600)
  const rest = `${two(Math.floor(seconds / 60) % 60)}:${two(seconds % 60)}`
  if (duration > DAY) return `${Math.floor(hours / 24)}天 ${two(hours % 24)}:${rest}`
  if (duration > HOUR) return `${two(hours)}:${rest}`
  return `${two(Math.floor(seconds / 60))}:${two(seconds % 60)}`
}

/** An hour from 1 to 24 as clocks with two halves say it. */
export function checkTimeUnit(hour: number): string {
  if (hour < 1 || hour > 24) return ''
  return hour > 12 ? `${hour - 12}pm` : `${hour}am`
}

export const checkTimePeriod = (start: number, end: number): string =>
  start === end ? checkTimeUnit(start) : `${checkTimeUnit(start)}-${checkTimeUnit(end)}`

/** The hours of a day as ranges: 4, 5, 6, 21, 22 give "4am-6am 9pm-10pm". */
export function formatTimeList(hours: number[]): string {
  const ranges: { start: number; end: number }[] = []
  for (const hour of hours) {
    const last = ranges.at(-1)
    if (last && (hour === last.end + 1 || hour === (last.end + 1) % 24)) last.end = hour
    else ranges.push({ start: hour, end: hour })
  }
  return ranges.map(({ start, end }) => checkTimePeriod(start, end)).join(' ')
}
