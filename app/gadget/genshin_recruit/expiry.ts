import dayjs from 'dayjs'

/** The next time that a clock shows this hour and minute. */
export function nextTime(hour: number, minute: number, now = Date.now()): number {
  const today = dayjs(now).startOf('day').hour(hour).minute(minute)
  const time = today.isBefore(dayjs(now).startOf('second')) ? today.add(1, 'day') : today
  return time.valueOf()
}

/** Only a team-up that is over can have an earlier day. */
export function expiryText(time: number, now = Date.now()): string {
  const day = dayjs(time).isSame(now, 'day') ? '' : time > now ? '明天 ' : 'MM月DD日 '
  return dayjs(time).format(`${day}HH:mm`)
}
