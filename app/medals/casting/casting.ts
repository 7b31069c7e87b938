import { strLen } from '@/core/utils/text'

export interface CastingForm {
  imageUrl: string
  name: string
  /** Digits, as they were typed. */
  count: string
  desc: string
}
export type Field = keyof CastingForm

export const MAX_NAME = 16
export const MAX_COUNT = 9999
export const MAX_DESC = 256

/** Limits are in Chinese characters; any other character counts as half of one. */
const isOver = (text: string, limit: number) => strLen(text) / 2 > limit

const TOO_LONG = '超出最大限制'
const CHECKS: Record<Field, (value: string) => string | false> = {
  imageUrl: (url) => !url && '请上传勋章图标',
  name: (name) => (name ? isOver(name, MAX_NAME) && TOO_LONG : '请输入勋章名称'),
  count(text) {
    if (!text) return '请输入勋章数量'
    if (!/^\d+$/.test(text)) return '只能输入整数'
    if (Number(text) > MAX_COUNT) return TOO_LONG
    return Number(text) === 0 && '勋章数量不能为0'
  },
  desc: (desc) => isOver(desc, MAX_DESC) && TOO_LONG,
}

/** What is wrong with a field; nothing if it may be cast. */
export const problemOf = (form: CastingForm, field: Field): string => CHECKS[field](form[field]) || ''

/** The first field, from top to bottom, that can't be cast as it is. */
export const firstProblem = (form: CastingForm) =>
  (['imageUrl', 'name', 'count', 'desc'] as const).find((field) => problemOf(form, field))

/** What stays of a typed number of medals: digits that don't start with 0. */
export const countDigits = (text: string) => text.replace(/\D/g, '').replace(/^0\d*/, '')
