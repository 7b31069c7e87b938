import { openKiModal } from '../../kit'
import { toast } from '../../runtime/feedback'

interface Range {
  min: number
  max: number
}

/** Whether somebody typed a whole number within these bounds: nothing but decimal digits. */
export const isWhole = (value: number | string, { min, max }: Range): boolean =>
  /^\d+$/.test(String(value)) && Number(value) >= min && Number(value) <= max

/** The numbers that managers type into a dialog of their own. */
export const NUMBERS = {
  validity: {
    title: '自定义有效期',
    placeholder: '请输入有效期（单位：天）',
    complaint: '请输入正确天数，范围：1-365',
    min: 1,
    max: 365,
  },
  inventory: {
    title: '自定义库存数量',
    placeholder: '请输入库存数量',
    complaint: '请输入正确库存数量，范围：1-99999',
    min: 1,
    max: 99_999,
  },
  buyLimit: {
    title: '自定义限购数量',
    placeholder: '请输入限购数量',
    complaint: '输入限购数量（1-99）',
    min: 1,
    max: 99,
  },
} as const

/** Asks for one of these numbers until it is right, and hands over what was typed. */
export function askNumber(
  name: keyof typeof NUMBERS,
  {
    value = '',
    title = NUMBERS[name].title,
    take,
  }: { value?: number | string; title?: string; take: (typed: string) => unknown },
): void {
  const { placeholder, complaint, ...range } = NUMBERS[name]
  openKiModal({
    title,
    promptList: [{ type: 'number', placeholder, max: String(range.max).length, value: String(value) }],
    success(answer) {
      if (!answer.confirm) return undefined
      const typed = String(answer.promptList[0]?.value ?? '')
      if (isWhole(typed, range)) return take(typed)
      toast(complaint)
      return false
    },
  })
}
