import { PATTERN_NAMES, TurnipPricePredictor } from './predictor'

export interface Forecast {
  /** How many of the possible courses are of each pattern. */
  bigProb: string[]
  /** Of the twelve half-days. */
  maxMin: { min: number; max: number; average: number }[]
}

/** The player's first week would have one pattern only, and last week's is not asked for. */
const FIRST_BUY = false
const PREVIOUS_PATTERN = 1

/** What the entered texts, the buy price and then the half-days, say about the week. */
export function forecast(texts: readonly (string | null)[]): Forecast {
  const [buyPrice = NaN, ...halfDays] = texts.map((text) => Number.parseInt(text ?? '', 10))
  const prices = [buyPrice, buyPrice, ...halfDays]
  const [summary, ...courses] = new TurnipPricePredictor(
    prices,
    FIRST_BUY,
    PREVIOUS_PATTERN,
  ).analyze_possibilities()
  const shares = PATTERN_NAMES.flatMap((name, pattern) => {
    const count = courses.filter(({ pattern_number }) => pattern_number === pattern).length
    return count ? [`${name} ${((100 * count) / courses.length).toFixed(2)}%`] : []
  })
  return {
    bigProb: shares.length > 0 ? shares : ['不可预估型'],
    maxMin: summary!.prices
      .slice(2)
      .map(({ min, max }) => ({ min, max, average: Math.floor((min + max) / 2) })),
  }
}
