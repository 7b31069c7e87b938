/** Prices of turnips as parts of what they were bought for. Rates are carried multiplied by 10000. */
export type Range = [low: number, high: number]

export const SCALE = 10_000
/** Prices are rounded up, with some patience for what is a whole number but for its last digits. */
const PATIENCE = 0.99999

export const get_price = (rate: number, base: number) => Math.trunc((rate * base) / SCALE + PATIENCE)
/** The rates that give a price. */
export const rate_range_from_given_and_base = (price: number, base: number): Range => [
  (SCALE * (price - PATIENCE)) / base,
  (SCALE * (price + 1 - PATIENCE)) / base,
]

export const clamp = (value: number, low: number, high: number) => Math.min(Math.max(value, low), high)
export const width = ([low, high]: Range) => high - low
export const intersection = (one: Range, other: Range): Range => [
  Math.max(one[0], other[0]),
  Math.min(one[1], other[1]),
]
/** How much two ranges have in common. */
export const overlap = (one: Range, other: Range) => Math.max(0, width(intersection(one, other)))

/** A sum that keeps what rounding takes from it, for thousands of small numbers. */
class ExactSum {
  main = 0
  correction = 0
  add(value: number): this {
    const sum = this.main + value
    this.correction +=
      Math.abs(this.main) >= Math.abs(value) ? this.main - sum + value : value - sum + this.main
    this.main = sum
    return this
  }
  get value() {
    return this.main + this.correction
  }
}

/** How likely each value of a rate is, in cells of width 1 from `value_start` on. */
export class RateDistribution {
  value_start: number
  value_end: number
  private masses?: Float64Array
  /** What no known price has asked for yet. Most never do, and each drop takes a walk over thousands of cells. */
  private drops: Range[] = []

  constructor(
    private readonly low: number,
    private readonly high: number,
  ) {
    this.value_start = Math.floor(low)
    this.value_end = Math.ceil(high)
  }

  get prob(): Float64Array {
    const { low, high } = this
    const start = Math.floor(low)
    this.masses ??= Float64Array.from(
      { length: Math.ceil(high) - start },
      (_, cell) => overlap([start + cell, start + cell + 1], [low, high]) / (high - low),
    )
    for (const drop of this.drops.splice(0)) this.masses = dropped(this.masses, width(drop))
    return this.masses
  }
  min_value = () => this.value_start
  max_value = () => this.value_end
  range_of = (cell: number): Range => [this.value_start + cell, this.value_start + cell + 1]

  /** Makes the masses sum to 1, and gives what they did before. */
  normalize(): number {
    const sum = new ExactSum()
    for (const mass of this.prob) sum.add(mass)
    const total = sum.value
    this.masses = this.prob.map((mass) => mass / total)
    return total
  }

  /** Learns that the rate lies in a range; gives how likely that was. */
  range_limit(range: Range): number {
    const [low, high] = intersection(range, [this.value_start, this.value_end])
    const { prob, value_start } = this
    if (low >= high) {
      this.value_start = this.value_end = 0
      this.masses = new Float64Array()
      return 0
    }
    this.value_start = Math.floor(low)
    this.value_end = Math.ceil(high)
    this.masses = prob
      .slice(this.value_start - value_start, this.value_end - value_start)
      .map((mass, cell) => mass * overlap(this.range_of(cell), range))
    return this.normalize()
  }

  /** The rate drops by anything between two amounts. */
  decay(low: number, high: number): void {
    const drop: Range = [Math.round(low), Math.round(high)]
    this.drops.push(drop)
    this.value_start -= drop[1]
    this.value_end -= drop[0]
  }
}

/** The masses after a drop whose amounts are `spread` apart: each new cell has its part of those that can reach it. */
function dropped(masses: Float64Array, spread: number): Float64Array {
  const cells = masses.length
  const before = new Float64Array(cells + 1)
  const corrections = new Float64Array(cells + 1)
  const running = new ExactSum()
  for (let cell = 0; cell < cells; cell++) {
    running.add(masses[cell]!)
    before[cell + 1] = running.main
    corrections[cell + 1] = running.correction
  }
  return new Float64Array(cells + spread).map((_, cell) => {
    const first = Math.max(0, cell - spread)
    const last = Math.min(cells - 1, cell)
    const sum = new ExactSum()
      .add(before[last + 1]!)
      .add(-before[first]!)
      .add(corrections[last + 1]!)
      .add(-corrections[first]!)
    // Of the cells at either edge only half can.
    if (first === cell - spread) sum.add(-masses[first]! / 2)
    if (last === cell) sum.add(-masses[last]! / 2)
    return sum.value / spread
  })
}
