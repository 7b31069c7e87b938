import dayjs from 'dayjs'
import { showModal } from './utils/feedback'
import { resetImgUrlWH } from './utils/images'
import { formatTimeStr } from './utils/time'

type Time = number | string | Date | null | undefined

const DAY = 86_400_000
const DATE = 'YYYY-MM-DD'
const DATE_TIME = 'YYYY-MM-DD hh:mm'
const TIME = 'hh:mm'

const toMs = (time: Time) => (time instanceof Date ? time.getTime() : parseInt(String(time), 10))
const startOfDay = (time: number) => new Date(time).setHours(0, 0, 0, 0)
const twoDigits = (value: number) => String(value).padStart(2, '0')

const FIELDS: [token: RegExp, value: (date: Date) => number][] = [
  [/M+/, (date) => date.getMonth() + 1],
  [/D+/, (date) => date.getDate()],
  [/h+/, (date) => date.getHours()],
  [/m+/, (date) => date.getMinutes()],
  [/s+/, (date) => date.getSeconds()],
  [/q+/, (date) => Math.floor(date.getMonth() / 3) + 1],
  [/S/, (date) => date.getMilliseconds()],
]

/** Writes a time in a pattern such as "YYYY-MM-DD hh:mm"; each token counts once, and one letter means no padding. */
function format(time: Time, pattern: string): string {
  const ms = toMs(time)
  if (!ms) return '-'
  const date = new Date(ms)
  const withYear = pattern.replace(/Y+/, (token) => String(date.getFullYear()).slice(-token.length))
  return FIELDS.reduce(
    (text, [token, value]) =>
      text.replace(token, ({ length }) => (length > 1 ? twoDigits(value(date)) : String(value(date)))),
    withYear,
  )
}

/** How long ago something was: "刚刚", minutes, hours, days, and after a month the date. */
function relativeTime(time: Time): string {
  const ms = toMs(time)
  const now = Date.now()
  const seconds = (now - ms) / 1000
  if (seconds < 60) return '刚刚'
  if (seconds < 3600) return `${Math.floor(seconds / 60)}分钟前`
  if (ms >= startOfDay(now)) return `${Math.floor(seconds / 3600)}小时前`
  const days = seconds / 86_400
  return days <= 31 ? `${Math.ceil(days)}天前` : format(ms, DATE)
}

/** The time beside a chat message. */
function getTimeText(time: Time): string {
  const ms = toMs(time)
  const now = Date.now()
  const age = now - ms - 1000
  const sinceMidnight = Math.floor((now - startOfDay(now)) / 1000) * 1000
  if (age < sinceMidnight) return format(ms, TIME)
  if (age < sinceMidnight + DAY) return format(ms, '昨天 hh:mm')
  const isThisYear = new Date(ms).getFullYear() === new Date(now).getFullYear()
  return format(ms, isThisYear ? 'M-D hh:mm' : 'YYYY-M-D hh:mm')
}

const DAY_NAMES = ['今天', '明天', '后天']

function unix2DayName(time: Time): string {
  const days = dayjs(toMs(time)).startOf('day').diff(dayjs().startOf('day'), 'day')
  return DAY_NAMES[days] ?? format(time, DATE)
}

/** A share in percent, cut after the given number of decimals. */
function percentage(value?: number | string | null, digits = 2): string {
  const share = Number(value)
  if (!Number.isFinite(share)) return '0%'
  // 15 digits are exact; beyond them the share may lie just below the number that was meant.
  const cut = Math.trunc(Number((share * 10 ** (digits + 2)).toPrecision(15)))
  return `${cut / 10 ** digits}%`
}

/** Whole units of a duration and what is left of the last one, as in "62:05". */
const clock = (duration: number, unit: number) =>
  `${twoDigits(Math.floor(duration / unit))}:${twoDigits(Math.floor((duration % unit) / (unit / 60)))}`

const isPast = (time: Time) => toMs(time) < startOfDay(Date.now())

/** The formatting functions, which every component has as `$filters`. */
export const filters = {
  cdnImg: (url?: string, width = 100, height = 100) => resetImgUrlWH(url, width, height),
  time: relativeTime,
  unix2DateTime: (time: Time, pattern = DATE_TIME) => format(time, pattern),
  logTime: () => format(Date.now(), 'YYYY-MM-DD hh:mm:ss.S'),
  unix2Date: (time: Time, pattern = DATE) => format(time, pattern),
  unix2Time: (time: Time, pattern = TIME) => format(time, pattern),
  unix2DateTimeDefault: (time: Time) => format(time, isPast(time) ? DATE_TIME : TIME),
  unix2DateTimeForOrder: (time: Time) => format(time, isPast(time) ? DATE_TIME : `今天 ${TIME}`),
  unix2DayName,
  /** The start of a day by its name; any other name means today. */
  dayNameToUnix: (name: string) =>
    dayjs()
      .startOf('day')
      .add(Math.max(0, DAY_NAMES.indexOf(name)), 'day')
      .valueOf(),
  getTimeText,
  leftpad: (value: unknown, length: number, pad: string | number = ' ') =>
    String(value).padStart(length, pad === '' ? ' ' : String(pad)),
  percentage,
  ms2Seconds: (duration: number) => Math.floor(duration / 1000),
  ms2Time: (duration: number) => clock(duration, 60_000),
  ms2HHMM: (duration: number) => clock(duration, 3_600_000),
}

/** The filters that the bootstrap registers for all templates. */
export const templateFilters = {
  _formatDateTime: formatTimeStr,
  _resetImgSize: (url?: string, width = 100, height = 100) => resetImgUrlWH(url, width, height),
}

const TIP_OFF = 'UNOPEN_ACCELERATOR_TIPS'

/** Warns that Steam may need an accelerator, unless the user has had enough of it, and then goes on. */
export async function showSteamJumpTip(callback: () => void): Promise<void> {
  if (!localStorage.getItem(TIP_OFF)) {
    const { confirm, cancel } = await showModal({
      title: '提示',
      content: '即将跳转到Steam。请打开加速器，保持网络通畅',
      cancelText: '不再提示',
    })
    if (!confirm && !cancel) return
    if (cancel) localStorage.setItem(TIP_OFF, '1')
  }
  callback()
}
