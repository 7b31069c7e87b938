/** What can be bought, in hundredths of a bell and of a yuan. */
export interface Goods {
  bell: number
  payAmount: number
}

/** The chosen offer by its place, or `OTHER` with the bells that the user types. */
export interface Choice {
  chosen: number
  bells: string
}

export const OTHER = -2
const USUAL = 6000
export const MAX_BELLS = 10_000
export const MIN_BELLS = 10
/** Of a bell, in hundredths of a yuan. */
export const BELL_PRICE = 10

/** What is chosen at first: enough for what is missing, else the usual amount. */
export function firstChoice(goods: Goods[], shortfall: number): Choice {
  if (!shortfall) return { chosen: goods.findIndex(({ bell }) => bell === USUAL), bells: '' }
  const chosen = goods.findIndex(({ bell }) => bell >= shortfall)
  if (chosen >= 0) return { chosen, bells: '' }
  return { chosen: OTHER, bells: String(Math.min(MAX_BELLS, Math.ceil(shortfall / 100))) }
}
