/** Numbers, texts and colours. */
import { isRecord } from '@/core/requests/records'
import { escapeMarkup } from '@/core/utils/escape-markup'
import { decode } from '@/core/utils/query'
import { toast } from '../feedback'

export { createUUID, file } from '@/core/utils/ids'
export { getAuthMap, sortChannelList } from '@/core/utils/island-data'
export { decode, formatParamToUrlSearch, object } from '@/core/utils/query'
export { to, versionCompare } from '@/core/utils/values'

const refused = (complaint: string) => {
  toast(complaint)
  return false
}

/** Whether somebody typed a whole number above zero; says what is wrong when not. */
export function checkNumber(value: string | number | null | undefined, allowZero = false): boolean {
  const text = String(value ?? '')
  if (allowZero && text === '0') return true
  if (!value || !text.trim()) return refused('请输入数量')
  return /^[1-9]\d{0,16}$/.test(text) || refused('请输入正确的数字')
}

/** A text's length, in which a Chinese character counts twice. */
export const getStringCount = (text: string): number =>
  text.length + (text.match(/[\u4e00-\u9fa5]/g)?.length ?? 0)

const DIGITS = '零一二三四五六七八九'
const UNITS = ['', '十', '百', '千']
const GROUPS = ['', '万', '亿', '兆']

/** Four digits at most; zeros between others are said once. */
const sayGroup = (group: string) =>
  [...group]
    .map((digit, place) => (digit === '0' ? '零' : DIGITS[Number(digit)]! + UNITS[group.length - 1 - place]!))
    .join('')
    .replace(/零+/g, '零')
    .replace(/零$/, '')

/** A whole number in Chinese numerals, as ranks are named. */
export function numberToChinese<T>(value: T): T | string {
  const number = Math.trunc(Number(value))
  if (value === '' || value === null || Number.isNaN(number)) return value
  if (number === 0) return '零'
  const groups = String(Math.abs(number))
    .replace(/\B(?=(\d{4})+$)/g, ' ')
    .split(' ')
  const said = groups
    .map((group, place) => (Number(group) ? sayGroup(group) + GROUPS[groups.length - 1 - place]! : '零'))
    .join('')
    .replace(/零+/g, '零')
    .replace(/零$/, '')
    .replace(/^一十/, '十')
  return number < 0 ? `负${said}` : said
}

/** A colour text; `opacity` is in percent. */
export function hexToRgba(hex = '000000', { isGetRGB = false, opacity = 1 } = {}): string {
  const parts = [...hex.replace('#', '').matchAll(/../g)]
    .slice(0, 3)
    .map(([pair]) => Number.parseInt(pair, 16))
  const colour = parts.join(', ')
  return isGetRGB ? colour : `rgba(${colour}, ${Math.trunc(opacity) / 100})`
}

export const getDarkStrColor = (colour: string): string => (colour.includes('#333') ? '#fff' : colour)
export const formatBoolToNum = (value: unknown): 0 | 1 => (value ? 1 : 0)
export const formatNumToBool = (value: unknown): boolean => Boolean(value)

/** Plain text as markup in which secure web addresses are links. */
export const replaceStrToUrl = (text: string): string =>
  escapeMarkup(text).replace(
    /https:\/\/(?:(?!&quot;)\S)+/gi,
    (url) => `<a href="${url}" target="_blank" rel="noopener">${url}</a>`,
  )

/** Opens a web address in a new window. */
export function _blankTagA(url: string): void {
  if (/^https?:\/\//i.test(url)) window.open(url, '_blank', 'noopener')
}

/** The pairs in the page's own address; a name without a value reads as present. */
export function getParamsUrl(part: 'search' | 'hash' = 'search'): Record<string, string> {
  const pieces = location[part].slice(1).split('&').filter(Boolean)
  return Object.fromEntries(
    pieces.map((piece) => {
      const [name = '', value = 'true'] = piece.split('=')
      return [name, decode(value, decodeURI)]
    }),
  )
}

/** Rounds up, but not what only floating point has put above a whole number: 0.07 * 100 is 7. */
export const roundUp = (value: number): number => Math.ceil(Number(value.toFixed(6))) || 0
/** How much of something is reached, in whole percent and rounded up. */
export const percentOf = (part: number, whole: number): number =>
  whole > 0 ? roundUp((part * 100) / whole) : 0

/** The records of a list that somebody else has written. */
export const recordsOf = <T extends object>(list: unknown): T[] =>
  Array.isArray(list) ? (list.filter(isRecord) as T[]) : []

/** The list that a JSON text holds; a missing or broken text holds none. */
export function jsonList(text: string | null | undefined): unknown[] {
  try {
    const list: unknown = JSON.parse(text || '[]')
    return Array.isArray(list) ? list : []
  } catch {
    return []
  }
}
