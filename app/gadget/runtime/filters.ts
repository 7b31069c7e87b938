/** How templates write times, pictures and amounts. */
import dayjs from 'dayjs'
import { PAY_TYPE } from './mall-constants'
import { resetImgUrlWH } from './utils/addresses'
import { formatTimeStr } from './utils/times'

const isNumber = (value: unknown) => value !== '' && value != null && !Number.isNaN(Number(value))

export const _formatDateTime = (time: number, full = false): string =>
  full
    ? dayjs(time).format(dayjs(time).isSame(dayjs(), 'year') ? 'MM-DD HH:mm' : 'YYYY-MM-DD HH:mm')
    : formatTimeStr(time)

export const _formatDay = (time: number | string): string => dayjs(Number(time)).format('YYYY-MM-DD')

export const _resetImgSize = (url: string | null | undefined, width = 100, height = 100): string =>
  resetImgUrlWH(url, width, height)

export const _toMoney = (value: number | string): string =>
  isNumber(value) ? Math.trunc(Number(value)).toLocaleString() : ''

/** From ten thousand on in "W": 12345 gives "1.23W". */
export function _numToStr(value: number | string): number | string {
  if (!isNumber(value)) return value
  const number = Number(value)
  return number < 10_000 ? Math.trunc(number) : `${Math.round(number / 100) / 100}W`
}

/** Bells, which travel in hundredths, or an island's points. */
export function _toBell(amount: number | string, payType: number = PAY_TYPE.money): number | string {
  if (!isNumber(amount)) return amount
  return payType === PAY_TYPE.money ? Math.round(Number(amount) / 100) : Math.trunc(Number(amount))
}
