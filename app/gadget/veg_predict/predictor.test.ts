/*
 * Checks the predictor against ranges and counts that are written out, against weeks played by a
 * small model of the game, and against slower sums of the same likelihoods. The first two go
 * through analyze, which lays the known prices out in the 14 slots that the predictor expects.
 * Chance comes from dice with fixed seeds, so a week that fails will fail again.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { TurnipPricePredictor } from './predictor'
import { get_price, overlap, rate_range_from_given_and_base, RateDistribution, type Range } from './rates'

// The predictor logs all courses it has found, which would flood the output of the played weeks.
beforeAll(() => void vi.spyOn(console, 'log').mockImplementation(() => {}))

/**
 * Pads with NaN to twelve half-days; what is not known yet must still have its slot.
 */
const fill = (known: number[]) => [...known, ...Array<number>(12).fill(NaN)].slice(0, 12)
const analyze = (base: number, known: number[], { firstBuy = false, previous = 1 } = {}) =>
  new TurnipPricePredictor([base, base, ...fill(known)], firstBuy, previous).analyze_possibilities()
const read = (text: string) => text.split(' ').map((pair) => pair.split('-').map(Number))

/**
 * With no buy price the ranges span the bases 90 to 110: the first half-day goes from 0.4 * 90 =
 * 36 to 1.4 * 110 = 154.
 */
const WIDE = '36-154 32-154 27-220 23-660 18-660 14-660 9-660 27-660 23-660 18-660 14-220 9-219'
const KNOWN_BASE = '40-140 35-140 30-200 25-600 20-600 15-600 10-600 30-600 25-600 20-600 15-200 10-199'
const FALLING = '90-90 85-85 79-140 74-200 69-600 64-600 59-600 40-600 35-600 30-600 25-200 20-199'
const ALL_KNOWN = [86, 82, 78, 74, 70, 66, 62, 58, 54, 50, 46, 42]

// The counts are courses per pattern. At one buy price there are 56, 7, 1 and 8; with none known,
// 21 bases make that 1176, 147, 21 and 168. When nothing fits, 999-0 is what the summary's bounds
// start from.
test.each<[string, number, number[], counts: number[], prices: string]>([
  ['nothing is known', NaN, [], [1176, 147, 21, 168], WIDE],
  ['the buy price is known', 100, [], [56, 7, 1, 8], KNOWN_BASE],
  ['the week begins with a fall', 100, [90, 85], [0, 6, 1, 6], FALLING],
  ['the whole week is known', 100, ALL_KNOWN, [0, 0, 1, 0], ALL_KNOWN.map((p) => `${p}-${p}`).join(' ')],
  ['nothing fits', 100, [300], [0, 0, 0, 0], Array(12).fill('999-0').join(' ')],
])('when %s', (_, base, known, counts, prices) => {
  const [summary, ...courses] = analyze(base, known)
  const numbers = courses.map(({ pattern_number }) => pattern_number)
  expect([0, 1, 2, 3].map((pattern) => numbers.filter((number) => number === pattern).length)).toEqual(counts)
  expect(summary!.prices.slice(2).map(({ min, max }) => [min, max])).toEqual(read(prices))
})

test('patterns weigh as last week makes them likely, and the outlook is that of the days to come', () => {
  const [summary, ...courses] = analyze(NaN, [])
  // The best lower bound of the falling pattern is its first half-day, 0.85 * 90 = 76.5, rounded
  // up to 77. The most is 6 * 110 = 660.
  expect(summary).toMatchObject({ weekGuaranteedMinimum: 77, weekMax: 660 })
  const shares = [0, 1, 2, 3].map(
    (number) => courses.find((course) => course.pattern_number === number)!.category_total_probability,
  )
  for (const [number, share] of [0.5, 0.05, 0.2, 0.25].entries())
    expect(shares[number]).toBeCloseTo(share, 10)
  expect(analyze(100, [])[0]).toMatchObject({ weekGuaranteedMinimum: 85, weekMax: 600 })
  // No row of the transitions has the index -1, so the fallback applies. Entry 1 is the first
  // course behind the summary and belongs to the likeliest pattern.
  expect(analyze(100, [], { previous: -1 })[1]!.category_total_probability).toBeCloseTo(4530 / 13082, 10)
  // Without courses these are the minimum and the maximum of nothing.
  expect(analyze(100, [300])[0]).toMatchObject({ weekGuaranteedMinimum: Infinity, weekMax: -Infinity })
  // The first purchase has one pattern, and any price.
  const first = analyze(100, [], { firstBuy: true })
  // One summary, then 8 starts of the small spike for each of 21 bases; the buy price of 100 is
  // not used.
  expect(first).toHaveLength(1 + 21 * 8)
})

test('a price just outside of all courses still counts', () => {
  // The first half-day reaches 1.4 * 100 = 140 at most, so 143 fits once the tolerance is 3.
  const predictor = new TurnipPricePredictor([100, 100, ...fill([143])], false, 1)
  expect(predictor.analyze_possibilities().length).toBeGreaterThan(1)
  expect(predictor.fudge_factor).toBe(3)
})

/** The same weeks on every run. */
function dice(seed: number) {
  // The seed must not be 0, as the state would then stay 0. The products stay far below 2 ** 53
  // and are therefore exact.
  let state = seed
  const next = () => (state = (state * 48271) % 2147483647) / 2147483647
  return { next, between: (low: number, high: number) => low + next() * (high - low) }
}

/** Plays a week of the game as a player would see it. */
function playWeek(pattern: number, base: number, { next, between }: ReturnType<typeof dice>): number[] {
  const week: number[] = []
  const price = (rate: number) => get_price(rate * 10_000, base)
  const rise = (length: number) => {
    // Each half-day draws its own rate, so the prices need not go up from one to the next.
    for (let day = 0; day < length; day++) week.push(price(between(0.9, 1.4)))
  }
  const fall = (length: number, start: number, drop: Range) => {
    for (let day = 0, rate = start; day < length; day++, rate -= between(...drop)) week.push(price(rate))
  }
  const whole = (low: number, high: number) => low + Math.floor(next() * (high - low + 1))
  if (pattern === 0) {
    // The five lengths add up to 12: the high days share 7 between them, the two dips 5.
    const [dip, high] = [whole(2, 3), whole(0, 6)]
    const last = whole(0, 6 - high)
    rise(high)
    fall(dip, between(0.6, 0.8), [0.04, 0.1])
    rise(7 - high - last)
    fall(5 - dip, between(0.6, 0.8), [0.04, 0.1])
    rise(last)
  } else if (pattern === 1) {
    fall(whole(1, 7), between(0.85, 0.9), [0.03, 0.05])
    rise(1)
    for (const [low, high] of [
      [1.4, 2],
      [2, 6],
      [1.4, 2],
    ] as Range[])
      week.push(price(between(low, high)))
    rise(1)
    while (week.length < 12) week.push(price(between(0.4, 0.9)))
  } else if (pattern === 2) fall(12, between(0.85, 0.9), [0.03, 0.05])
  else {
    fall(whole(0, 7), between(0.4, 0.9), [0.03, 0.05])
    rise(2)
    // The rates beside the peak are drawn up to the peak's own, and their prices are one less than
    // those rates give.
    const top = between(1.4, 2)
    week.push(price(between(1.4, top)) - 1, price(top), price(between(1.4, top)) - 1)
    fall(12 - week.length, between(0.4, 0.9), [0.03, 0.05])
  }
  return week
}

test('every week that the game can play is among the courses, however much of it is known', () => {
  const random = dice(20)
  for (let played = 0; played < 160; played++) {
    const pattern = played % 4
    const base = 90 + (played % 21)
    const week = playWeek(pattern, base, random)
    // Hides about six in ten prices, so that known ones turn up at any place in a phase.
    const known = week.map((price) => (random.next() < 0.4 ? price : NaN))
    const courses = analyze(base, known).filter(({ pattern_number }) => pattern_number === pattern)
    // One single course has to hold the whole week, hidden prices included. Its first two slots
    // are the buy price, hence day + 2.
    const fits = courses.some(({ prices }) =>
      week.every((price, day) => price >= prices[day + 2]!.min && price <= prices[day + 2]!.max),
    )
    expect(fits, `pattern ${pattern} at ${base}: ${week.join(' ')}, known ${known.join(' ')}`).toBe(true)
  }
})

/** What `RateDistribution` does, cell by cell and with plain sums. */
function plainFall(prices: number[], base: number, start: Range, drop: Range): number {
  let first = start[0]
  let cells = Array<number>(start[1] - start[0]).fill(1 / (start[1] - start[0]))
  let chance = 1
  for (const price of prices) {
    const known = rate_range_from_given_and_base(price, base)
    if (!Number.isNaN(price)) {
      // A cell keeps the part of its mass that lies within the rates of the known price; what all
      // cells keep together is how likely that price was.
      cells = cells.map((mass, cell) => mass * overlap([first + cell, first + cell + 1], known))
      const kept = cells.reduce((sum, mass) => sum + mass, 0)
      cells = cells.map((mass) => mass / kept)
      chance *= kept
    }
    const spread = drop[1] - drop[0]
    const next = Array<number>(cells.length + spread).fill(0)
    for (const [cell, mass] of cells.entries()) {
      if (!mass) continue
      for (let way = 0; way <= spread; way++) {
        // The two outermost drops count half, so the weights over all ways sum to `spread` and the
        // mass is kept.
        next[cell + way]! += (mass / spread) * (way === 0 || way === spread ? 0.5 : 1)
      }
    }
    cells = next
    // Way 0 is the largest drop, so the first cell moves down by all of it.
    first -= drop[1]
  }
  return chance
}

test('falling prices are as likely as a plain count of their rates says', () => {
  const random = dice(7)
  for (let played = 0; played < 6; played++) {
    const base = 90 + played * 4
    const week = playWeek(2, base, random).slice(0, 5)
    // The gap on the third day lets two drops pile up before a price asks for them.
    const prices = week.map((price, day) => (day === 2 ? NaN : price))
    const rates = new RateDistribution(8500, 9000)
    let chance = 1
    for (const price of prices) {
      if (!Number.isNaN(price)) chance *= rates.range_limit(rate_range_from_given_and_base(price, base))
      rates.decay(300, 500)
    }
    // Compared as a ratio, because a product of small chances would be close to any other in
    // absolute terms.
    expect(chance / plainFall(prices, base, [8500, 9000], [300, 500])).toBeCloseTo(1, 9)
  }
})

test('a price beside the peak is as likely as a count over all peaks says', () => {
  const predictor = new TurnipPricePredictor([], false)
  for (const side of [150, 165, 180]) {
    const chance = predictor.generate_peak_price([100, 100, side, NaN, NaN], [], 2, 1.4, 2)
    // One is added as the prices beside the peak are one less than their rates give.
    const known = rate_range_from_given_and_base(side + 1, 100)
    // Midpoints of steps of 0.1 from 14000 to 20000. For each peak the neighbour's rate is spread
    // evenly between 14000 and that peak.
    const peaks = Array.from({ length: 60_000 }, (_, at) => 14_000 + (at + 0.5) / 10)
    const shares = peaks.map((top) => overlap([14_000, top], known) / (top - 14_000))
    expect(chance).toBeCloseTo(shares.reduce((sum, share) => sum + share, 0) / peaks.length, 6)
  }
})
