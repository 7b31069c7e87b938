import dayjs from 'dayjs'

/** A moment as people say it: "今天 09:30", "昨天 09:30", "03-05 09:30" or "2023-03-05 09:30". */
export function formatTimeStr(time: number | string | Date): string {
  const moment = dayjs(time)
  const now = dayjs()
  if (moment.isSame(now, 'day')) return moment.format('[今天] HH:mm')
  if (moment.add(1, 'day').isSame(now, 'day')) return moment.format('[昨天] HH:mm')
  return moment.format(moment.isSame(now, 'year') ? 'MM-DD HH:mm' : 'YYYY-MM-DD HH:mm')
}

export const formatTimeStrForChatChannel = formatTimeStr

/** A length of time: mode 1 as a clock shows it ("01:02:05"), mode 2 in words ("1小时2分钟5秒"). */
export function formatLimitSecond(seconds: number, mode: number): string {
  const hours = Math.floor(seconds / 3600)
  const minutes = Math.floor((seconds % 3600) / 60)
  const rest = Math.floor(seconds % 60)
  if (mode === 1) {
    const parts = hours ? [hours, minutes, rest] : [minutes, rest]
    return parts.map((part) => String(part).padStart(2, '0')).join(':')
  }
  if (mode !== 2) return ''
  const said = (count: number, unit: string) => (count ? `${count}${unit}` : '')
  return said(hours, '小时') + said(minutes, '分钟') + said(rest, '秒')
}

/** A countdown for a span in milliseconds. */
export const formatMS = (ms: number) => formatLimitSecond(ms / 1000, 1)

/** An amount in hundredths as people write it: 12345 gives "123.45". */
export const formatCurrency = (amount: number, options: Intl.NumberFormatOptions = {}) =>
  new Intl.NumberFormat('zh-CN', { maximumFractionDigits: 2, useGrouping: false, ...options }).format(
    amount / 100,
  )
