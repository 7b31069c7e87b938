/*
 * Lays the four patterns over the week in their possible divisions and weighs each result against
 * the known prices. A generator describes a division as a list of phases, and `course` runs them
 * in order over one growing list of price ranges. Each phase gives the likelihood of its known
 * prices, and 0 drops the course. That product is multiplied by the chances of the division and of
 * the pattern. findPossibilities collects the courses, with more tolerance as long as none fits,
 * and analyze_possibilities scales them to a sum of 1, sorts them and puts a summary in front.
 */
import {
  clamp,
  get_price,
  intersection,
  overlap,
  rate_range_from_given_and_base,
  RateDistribution,
  SCALE,
  width,
  type Range,
} from './rates'

/**
 * Finds the courses that a week's turnip prices can take. Lists of prices have 14 slots: two with what the turnips were
 * bought for, then every half-day from Monday morning to Saturday afternoon. An unknown price is NaN.
 */
export const PRICE_PATTERN = { FLUCTUATING: 0, LARGE_SPIKE: 1, DECREASING: 2, SMALL_SPIKE: 3 } as const
export const PATTERN_NAMES = ['波动型', '大幅上涨（三期型）', '递减型', '小幅上涨（四期型）']

const SLOTS = 14
const FIRST = 2
const BUY_PRICES = { min: 90, max: 110 }
/** A known price may lie this far outside its range, if nothing else fits. */
const MOST_FUDGE = 5

/** By last week's pattern: how likely this week's are. */
const TRANSITIONS = [
  [0.2, 0.3, 0.15, 0.35],
  [0.5, 0.05, 0.2, 0.25],
  [0.25, 0.45, 0.05, 0.25],
  [0.45, 0.25, 0.15, 0.15],
]
/**
 * Stands in when last week's pattern is not given or is no index of the table above.
 */
const UNKNOWN_TRANSITION = [4530 / 13082, 3236 / 13082, 1931 / 13082, 3385 / 13082]

const UP: Range = [0.9, 1.4]
const PEAK: Range = [1.4, 2]
/**
 * By distance from the start of the spike; slots past these five fall back to LOW.
 */
const LARGE_PEAK: Range[] = [UP, PEAK, [2, 6], PEAK, UP]
const LOW: Range = [0.4, 0.9]
const START: Range = [0.85, 0.9]
const SLOW_DROP: Range = [0.03, 0.05]
const DIP: Range = [0.6, 0.8]
const DIP_DROP: Range = [0.04, 0.1]

export interface PriceRange {
  min: number
  max: number
}

interface Course {
  pattern_description: string
  pattern_number: number
  prices: PriceRange[]
}
export interface PricePossibility extends Course {
  probability: number
}
interface Outlook {
  /** The best price of the half-days to come, at worst and at best. */
  weekGuaranteedMinimum: number
  weekMax: number
}
/** The first result sums up all others, and has no probability. */
export type AnalyzedCourse = Course & Outlook & { probability?: number; category_total_probability?: number }

/**
 * Pushes one range for each of its half-days and returns the likelihood of the known ones. Ranges
 * are found by position, so phases must run in the order of the week. After a 0 the list may be
 * incomplete, and is thrown away.
 */
type Phase = (given: number[], predicted: PriceRange[]) => number

const scaled = ([low, high]: Range): Range => [low * SCALE, high * SCALE]
/**
 * Both ends are included.
 */
const range = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, at) => from + at)
const sumOf = (values: number[]) => values.reduce((sum, value) => sum + value, 0)

/** How likely a price beside the peak has a rate below `rate`, when the peak's lies anywhere in a range. */
function sideShare(rate: number, least: number, peak: Range): number {
  // The integral of min(1, reach / t) for t from 0 to `top`: a neighbour spread evenly between 0
  // and t lies below `reach` with that chance. Rates are counted from `least` here. For a peak
  // between 0 and 6000 and a reach of 1000 this is 1000 + 1000 * ln 6, about 2792, and so a share
  // of 0.465. The early returns also keep zero and negative numbers out of the logarithms.
  const below = (reach: number, top: number) => {
    if (reach <= 0) return 0
    return top < reach ? top : reach - reach * (Math.log(reach) - Math.log(top))
  }
  const [low, high] = [peak[0] - least, peak[1] - least]
  return (below(rate - least, high) - below(rate - least, low)) / (high - low)
}

export class TurnipPricePredictor {
  /**
   * Set by findPossibilities for each round and read by isOutside while the courses are generated.
   */
  fudge_factor = 0

  /**
   * Half-days that are not known must be present as NaN. Phases slice their slots out of the list,
   * so a short list would yield fewer ranges than the summary reads.
   */
  constructor(
    readonly prices: number[],
    readonly first_buy: boolean,
    readonly previous_pattern?: number | null,
  ) {}

  private isOutside = (price: number, { min, max }: PriceRange) =>
    price < min - this.fudge_factor || price > max + this.fudge_factor

  /** Half-days whose rates have nothing to do with each other. */
  generate_individual_random_price(
    given: number[],
    predicted: PriceRange[],
    start: number,
    length: number,
    rate_min: number,
    rate_max: number,
  ): number {
    const base = given[0]!
    const rates = scaled([rate_min, rate_max])
    let factor = 1
    for (const price of given.slice(start, start + length)) {
      const expected = { min: get_price(rates[0], base), max: get_price(rates[1], base) }
      if (Number.isNaN(price)) {
        predicted.push(expected)
        continue
      }
      if (this.isOutside(price, expected)) return 0
      // A price that only the tolerance let through is moved to the nearest expected one; its own
      // rates might not overlap at all, and the course would be lost after all.
      const known = rate_range_from_given_and_base(clamp(price, expected.min, expected.max), base)
      // With a base of 100 and rates from 9000 to 14000, a price of 120 covers 100 of 5000 rates,
      // a factor of 0.02.
      factor *= overlap(rates, known) / width(rates)
      // Equal bounds mark a known price, which outlookOf relies on.
      predicted.push({ min: price, max: price })
    }
    return factor
  }

  /** Half-days that each have less than the one before. */
  generate_decreasing_random_price(
    given: number[],
    predicted: PriceRange[],
    start: number,
    length: number,
    start_rate_min: number,
    start_rate_max: number,
    drop_min: number,
    drop_max: number,
  ): number {
    const base = given[0]!
    // One distribution serves the whole run, so that a known price also narrows the half-days
    // behind it.
    const rates = new RateDistribution(...scaled([start_rate_min, start_rate_max]))
    let factor = 1
    for (const price of given.slice(start, start + length)) {
      const expected = { min: get_price(rates.min_value(), base), max: get_price(rates.max_value(), base) }
      if (Number.isNaN(price)) predicted.push(expected)
      else {
        if (this.isOutside(price, expected)) return 0
        const known = clamp(price, expected.min, expected.max)
        // The likelihood of this price given those before it, which is why the factors can be
        // multiplied.
        factor *= rates.range_limit(rate_range_from_given_and_base(known, base))
        if (factor === 0) return 0
        predicted.push({ min: price, max: price })
      }
      // Has to happen on unknown half-days too. At a base of 100, rates of 8500 to 9000 give 85 to
      // 90; a drop of 300 to 500 leaves 8000 to 8700, and so 80 to 87.
      rates.decay(...scaled([drop_min, drop_max]))
    }
    return factor
  }

  /** Three half-days of which the middle one is the highest. */
  generate_peak_price(
    given: number[],
    predicted: PriceRange[],
    start: number,
    rate_min: number,
    rate_max: number,
  ): number {
    const base = given[0]!
    const rates = scaled([rate_min, rate_max])
    const [least, most] = [get_price(rates[0], base), get_price(rates[1], base)]
    const [before = NaN, top = NaN, after = NaN] = given.slice(start, start + 3)
    let peak = rates
    let factor = 1
    if (!Number.isNaN(top)) {
      if (this.isOutside(top, { min: least, max: most })) return 0
      const known = rate_range_from_given_and_base(clamp(top, least, most), base)
      factor *= overlap(peak, known) / width(rates)
      // Must end here, since sideShare divides by the width of the range that is left for the
      // peak.
      if (factor === 0) return 0
      peak = intersection(peak, known)
    }
    for (const price of [before, after]) {
      if (Number.isNaN(price)) continue
      // Both neighbours are one below the price of their own rate, which lies between the least
      // rate and the peak's. A known top has already lowered the upper bound.
      const expected = { min: least - 1, max: get_price(peak[1], base) - 1 }
      if (this.isOutside(price, expected)) return 0
      // Adds the one back before the price is turned into rates.
      const [low, high] = rate_range_from_given_and_base(clamp(price, expected.min, expected.max) + 1, base)
      factor *= sideShare(high, rates[0], peak) - sideShare(low, rates[0], peak)
      if (factor === 0) return 0
    }
    const push = (price: number, min: number, max: number) => {
      const shown = Number.isNaN(price) ? { min, max } : { min: price, max: price }
      predicted.push(shown)
      return shown
    }
    // With a base of 100 and nothing known, the three ranges are 139 to 199, 139 to 200 and 139 to
    // 199. A known first price raises the least of the top, and a known top lowers the most of the
    // third.
    const first = push(before, least - 1, most - 1)
    const second = push(top, first.min, most)
    push(after, least - 1, second.max - 1)
    return factor
  }

  /** The course of some phases, unless the known prices rule it out. */
  private *course(given: number[], pattern: number, phases: Phase[]): Generator<PricePossibility> {
    const base = given[0]!
    // Fills the two slots of the buy price, so that the ranges the phases push land at their own
    // slot numbers.
    const prices = Array.from({ length: FIRST }, () => ({ min: base, max: base }))
    let probability = 1
    for (const phase of phases) {
      probability *= phase(given, prices)
      if (probability === 0) return
    }
    yield { pattern_description: PATTERN_NAMES[pattern]!, pattern_number: pattern, prices, probability }
  }

  /**
   * Binds the slots and rates now, to be run later by `course`. A length of 0 pushes nothing and
   * leaves the likelihood at 1.
   */
  private individual =
    (start: number, length: number, rates: Range): Phase =>
    (given, predicted) =>
      this.generate_individual_random_price(given, predicted, start, length, ...rates)
  private decreasing =
    (start: number, length: number, rates: Range, drop: Range): Phase =>
    (given, predicted) =>
      this.generate_decreasing_random_price(given, predicted, start, length, ...rates, ...drop);

  *generate_pattern_0_with_lengths(
    given: number[],
    high1: number,
    dec1: number,
    high2: number,
    dec2: number,
    high3: number,
  ): Generator<PricePossibility> {
    // Turns lengths into first slots. Lengths 1, 2, 4, 3 and 2 start at slots 2, 3, 5, 9 and 12,
    // and 12 + 2 gives the 14 that the check wants.
    const fall1 = FIRST + high1
    const rise2 = fall1 + dec1
    const fall2 = rise2 + high2
    const rise3 = fall2 + dec2
    if (rise3 + high3 !== SLOTS) throw new Error("Phase lengths don't add up")
    yield* this.course(given, PRICE_PATTERN.FLUCTUATING, [
      this.individual(FIRST, high1, UP),
      this.decreasing(fall1, dec1, DIP, DIP_DROP),
      this.individual(rise2, high2, UP),
      this.decreasing(fall2, dec2, DIP, DIP_DROP),
      this.individual(rise3, SLOTS - rise3, UP),
    ])
  }

  *generate_pattern_0(given: number[]): Generator<PricePossibility> {
    for (const dec1 of [2, 3]) {
      for (const high1 of range(0, 6)) {
        for (const high3 of range(0, 6 - high1)) {
          const lengths = [high1, dec1, 7 - high1 - high3, 5 - dec1, high3] as const
          const courses = this.generate_pattern_0_with_lengths(given, ...lengths)
          // One half for the length of the first dip, one seventh for the first rise, and an even
          // share of the 7 - high1 lengths that remain for the last one.
          yield* this.multiply_generator_probability(courses, 0.5 / 7 / (7 - high1))
        }
      }
    }
  }

  *generate_pattern_1_with_peak(given: number[], peak_start: number): Generator<PricePossibility> {
    yield* this.course(given, PRICE_PATTERN.LARGE_SPIKE, [
      this.decreasing(FIRST, peak_start - FIRST, START, SLOW_DROP),
      ...range(peak_start, SLOTS - 1).map((slot) =>
        this.individual(slot, 1, LARGE_PEAK[slot - peak_start] ?? LOW),
      ),
    ])
  }

  *generate_pattern_1(given: number[]): Generator<PricePossibility> {
    // Start 3 leaves one falling half-day in front; from start 9 the five slots of the spike just
    // reach the end of the week.
    for (const start of range(3, 9)) {
      yield* this.multiply_generator_probability(this.generate_pattern_1_with_peak(given, start), 1 / 7)
    }
  }

  *generate_pattern_2(given: number[]): Generator<PricePossibility> {
    yield* this.course(given, PRICE_PATTERN.DECREASING, [
      this.decreasing(FIRST, SLOTS - FIRST, START, SLOW_DROP),
    ])
  }

  *generate_pattern_3_with_peak(given: number[], peak_start: number): Generator<PricePossibility> {
    const top = peak_start + 2
    const end = top + 3
    yield* this.course(given, PRICE_PATTERN.SMALL_SPIKE, [
      this.decreasing(FIRST, peak_start - FIRST, LOW, SLOW_DROP),
      this.individual(peak_start, 2, UP),
      (prices, predicted) => this.generate_peak_price(prices, predicted, top, ...PEAK),
      this.decreasing(end, SLOTS - end, LOW, SLOW_DROP),
    ])
  }

  *generate_pattern_3(given: number[]): Generator<PricePossibility> {
    for (const start of range(2, 9)) {
      yield* this.multiply_generator_probability(this.generate_pattern_3_with_peak(given, start), 1 / 8)
    }
  }

  /**
   * Works lazily and on copies, so the chances of a division and of a pattern can be applied one
   * around the other.
   */
  *multiply_generator_probability(
    courses: Iterable<PricePossibility>,
    factor: number,
  ): Generator<PricePossibility> {
    for (const course of courses) yield { ...course, probability: course.probability * factor }
  }

  get_transition_probability = (previous_pattern?: number | null): number[] =>
    TRANSITIONS[previous_pattern ?? -1] ?? UNKNOWN_TRANSITION;

  *generate_all_patterns(given: number[], previous_pattern?: number | null): Generator<PricePossibility> {
    const chances = this.get_transition_probability(previous_pattern)
    // The order must be that of the pattern numbers, since the index picks the chance.
    const patterns = [
      this.generate_pattern_0(given),
      this.generate_pattern_1(given),
      this.generate_pattern_2(given),
      this.generate_pattern_3(given),
    ]
    for (const [number, courses] of patterns.entries()) {
      yield* this.multiply_generator_probability(courses, chances[number]!)
    }
  }

  *generate_possibilities(
    given: number[],
    first_buy: boolean,
    previous_pattern?: number | null,
  ): Generator<PricePossibility> {
    // A known buy price leaves one base to try. A first purchase goes through all bases even if
    // the price is given.
    if (!first_buy && !Number.isNaN(given[0])) {
      yield* this.generate_all_patterns(given, previous_pattern)
      return
    }
    for (const base of range(BUY_PRICES.min, BUY_PRICES.max)) {
      // Both buy slots get the base that is tried, as the phases read it from slot 0.
      const prices = [base, base, ...given.slice(FIRST)]
      // Whoever buys for the first time gets this pattern.
      if (first_buy) yield* this.generate_pattern_3(prices)
      else yield* this.generate_all_patterns(prices, previous_pattern)
    }
  }

  /** All courses that fit the known prices, the likeliest pattern first; in front of them what they add up to. */
  analyze_possibilities(): AnalyzedCourse[] {
    const found = this.findPossibilities()
    // Dividing by this also settles how much each tried base counts: one that explains the known
    // prices better keeps a larger share.
    const total = sumOf(found.map(({ probability }) => probability))
    const likely = found.map((course) => ({
      ...course,
      ...outlookOf(course.prices),
      probability: course.probability / total,
    }))
    const totals = PATTERN_NAMES.map((_, number) =>
      sumOf(
        likely.filter((course) => course.pattern_number === number).map(({ probability }) => probability),
      ),
    )
    const courses = likely
      .map((course) => ({ ...course, category_total_probability: totals[course.pattern_number]! }))
      .sort(
        (one, other) =>
          other.category_total_probability - one.category_total_probability ||
          other.probability - one.probability,
      )
    const summary: AnalyzedCourse = {
      pattern_description: '所有趋势',
      pattern_number: PATTERN_NAMES.length,
      prices: range(0, SLOTS - 1).map((slot) => ({
        min: Math.min(999, ...courses.map(({ prices }) => prices[slot]!.min)),
        max: Math.max(0, ...courses.map(({ prices }) => prices[slot]!.max)),
      })),
      weekGuaranteedMinimum: Math.min(...courses.map((course) => course.weekGuaranteedMinimum)),
      weekMax: Math.max(...courses.map((course) => course.weekMax)),
    }
    return [summary, ...courses]
  }

  private findPossibilities(): PricePossibility[] {
    for (this.fudge_factor = 0; ; this.fudge_factor++) {
      // Spreading runs the generators to their end while the tolerance still has this round's
      // value.
      const found = [...this.generate_possibilities(this.prices, this.first_buy, this.previous_pattern)]
      if (found.length > 0) {
        console.log('Generated possibilities using fudge factor %d: ', this.fudge_factor, found)
        return found
      }
      // Checked after the search, so the largest tolerance gets its turn: at most six rounds, from
      // 0 to 5.
      if (this.fudge_factor === MOST_FUDGE) return []
    }
  }
}

/** The best price that is still to come; the half-days up to the last known price are over. */
function outlookOf(prices: PriceRange[]): Outlook {
  const week = prices.slice(FIRST)
  // With no known price the index is -1 and the whole week lies ahead.
  const ahead = week.slice(week.findLastIndex(({ min, max }) => min === max) + 1)
  // Once the last half-day is known nothing lies ahead, and its price stands for the outlook.
  const counted = ahead.length > 0 ? ahead : week.slice(-1)
  // Lower bounds of 85, 80 and 60 guarantee 85, since the half-day with the highest one can be
  // waited for.
  return {
    weekGuaranteedMinimum: Math.max(...counted.map(({ min }) => min)),
    weekMax: Math.max(...counted.map(({ max }) => max)),
  }
}
