import type { Figure } from '../../dev/run/bench'
import { openKivo } from '../harness/kivo'

const ISLANDS = 200
const SCROLL_STEP = 60

/** Scrolls the island column by `step` pixels a frame and gives the milliseconds between the frames. */
async function scroll(step: number): Promise<number[]> {
  const column = document.querySelector('.islands')!
  const times: number[] = []
  column.scrollTop = 0
  while (times.length < 150) {
    times.push(await new Promise(requestAnimationFrame))
    column.scrollTop += step
  }
  return times.slice(1).map((time, place) => time - times[place]!)
}

const median = (values: number[]) => values.toSorted((one, other) => one - other)[values.length >> 1]!

export const figures: Figure[] = [
  {
    name: `the longest frame while ${ISLANDS} islands scroll by, against a frame at rest`,
    limit: 1.5,
    async measure() {
      const { service, open, close } = await openKivo()
      try {
        const order = { method: 'POST', body: JSON.stringify({ channels: 1, members: 1, messages: 1 }) }
        for (let count = 0; count < ISLANDS; count++) await fetch(`${service.origin}/dev/island`, order)
        const { page } = await open('阿狸不熬夜')
        await page.locator('.islands li').nth(ISLANDS).waitFor({ state: 'attached' })
        await page.locator('.start-page').waitFor({ state: 'detached' })
        const yardstick = median(await page.evaluate(scroll, 0))
        return { felt: Math.max(...(await page.evaluate(scroll, SCROLL_STEP))), yardstick }
      } finally {
        await close()
      }
    },
  },
]
