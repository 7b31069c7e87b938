/** When creatures can be found. */
import type { HandbookEntity } from '../../runtime/api'

type Months = Pick<HandbookEntity, 'northernHemisphereMonth' | 'southernHemisphereMonth'>

/** The months of one hemisphere, 1 north and 2 south, joined by "、"; nothing for 0. */
export const monthsOf = (creature: Months, hemisphere: number): string =>
  [creature.northernHemisphereMonth, creature.southernHemisphereMonth][hemisphere - 1] ?? ''

/** What happens to a creature after this month, when that changes anything. */
export function turnOf(months: string, month: number): 'leaves' | 'comes' | undefined {
  const listed = months.split('、').map(Number)
  const isHere = listed.includes(month)
  if (isHere === listed.includes((month % 12) + 1)) return undefined
  return isHere ? 'leaves' : 'comes'
}

/** Whether a creature is to be found this month and no longer in the next; with hemisphere 0 on both. */
export function isLimited(creature: Months, hemisphere: number, month: number): boolean {
  const asked = hemisphere ? [hemisphere] : [1, 2]
  return turnOf(asked.map((side) => monthsOf(creature, side)).join('、'), month) === 'leaves'
}
