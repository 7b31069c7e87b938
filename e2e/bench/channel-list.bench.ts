import { setTimeout as wait } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import type { Figure } from '../../dev/run/bench'
import { listed } from '../harness/page'
import { frames, longestFrame, median } from './frames'
import { NEIGHBOUR, open, withIsland } from './large-island'

const LARGE = 500
const SMALL = 20
const GROUPS = 200
const FEW_GROUPS = 10
const ROUNDS = 12
/** An island that has just opened still has other things to do. */
const SETTLING_MS = 1000
const SCROLL_STEP = 90

type Size = [channels: number, groups?: number]

/** Drags the first channel to the lower end of the list, which scrolls as long as the pointer stays there. */
async function dragDown(page: Page) {
  const row = (await listed(page, '频道 1').boundingBox())!
  const list = (await page.locator('.scroller').boundingBox())!
  await page.mouse.move(row.x + 40, row.y + 10)
  await page.mouse.down()
  await page.mouse.move(row.x + 40, list.y + list.height - 10, { steps: 3 })
}

/** An island opens, against a smaller one. */
const opening = (name: string, limit: number, largeSize: Size, smallSize: Size): Figure => ({
  name,
  limit,
  measure: () =>
    withIsland(async (page, add) => {
      const [small, large] = [await add(...smallSize), await add(...largeSize)]
      const times = { felt: [] as number[], yardstick: [] as number[] }
      for (let round = 0; round < ROUNDS; round++) {
        times.yardstick.push(await open(page, small))
        await open(page, NEIGHBOUR)
        times.felt.push(await open(page, large))
        await open(page, NEIGHBOUR)
      }
      return { felt: median(times.felt), yardstick: median(times.yardstick) }
    }),
})

export const figures: Figure[] = [
  opening(`an island of ${LARGE} channels opens, against one of ${SMALL}`, 1.3, [LARGE], [SMALL]),
  opening(
    `${LARGE} channels open in ${GROUPS} groups, against ${FEW_GROUPS}`,
    1.6,
    [LARGE, GROUPS],
    [LARGE, FEW_GROUPS],
  ),
  {
    name: `the longest frame while ${LARGE} channels scroll by, against a frame at rest`,
    limit: 1.5,
    measure: () =>
      withIsland(async (page, add) => {
        const felt = await longestFrame(async () => {
          // A new one each time, since rows are drawn when they first come into view.
          await open(page, await add(LARGE))
          await wait(SETTLING_MS)
          return frames(page, '.scroller', SCROLL_STEP)
        })
        return { felt, yardstick: median(await frames(page)) }
      }),
  },
  {
    name: `the longest frame while a channel is dragged through ${LARGE}, against a frame at rest`,
    limit: 1.5,
    measure: () =>
      withIsland(async (page, add) => {
        const felt = await longestFrame(async () => {
          await open(page, await add(LARGE))
          await wait(SETTLING_MS)
          await dragDown(page)
          const times = await frames(page)
          await page.keyboard.press('Escape')
          await page.mouse.up()
          return times
        })
        return { felt, yardstick: median(await frames(page)) }
      }),
  },
]
