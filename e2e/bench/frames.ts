import type { Frame, Page } from 'playwright-core'

const SECONDS = 2
const ROUNDS = 5

export const median = (values: number[]) => values.toSorted((one, other) => one - other)[values.length >> 1]!

/** Milliseconds between frames, at rest or while an element scrolls up and down by `step` pixels in each. */
export const frames = (page: Page | Frame, selector = '', step = 0): Promise<number[]> =>
  page.evaluate(
    async ({ selector, step, duration }) => {
      const list = selector ? document.querySelector(selector) : undefined
      const times: number[] = []
      const end = performance.now() + duration
      let way = step
      while (performance.now() < end) {
        times.push(await new Promise(requestAnimationFrame))
        if (!list) continue
        const before = list.scrollTop
        list.scrollTop += way
        if (list.scrollTop === before) way = -way
      }
      return times.slice(1).map((time, place) => time - times[place]!)
    },
    { selector, step, duration: SECONDS * 1000 },
  )

/**
 * The longest frame of a usual round: a mean would hide a pause that everybody sees, and the best round one that comes
 * every second time.
 */
export async function longestFrame(round: () => Promise<number[]>): Promise<number> {
  const longest: number[] = []
  while (longest.length < ROUNDS) longest.push(Math.max(...(await round())))
  return median(longest)
}

/** The longest frame while an element scrolls, beside a usual one at rest. */
export const scrolling = async (page: Page | Frame, selector: string, step: number) => ({
  yardstick: median(await frames(page)),
  felt: await longestFrame(() => frames(page, selector, step)),
})
