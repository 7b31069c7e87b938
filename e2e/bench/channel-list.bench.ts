import type { Page } from 'playwright-core'
import type { Figure } from '../../dev/run/bench'
import { openKivo } from '../harness/kivo'

const OWNER = '阿狸不熬夜'
const NEIGHBOUR = { islandId: 1002, row: '组队大厅' }
const LARGE = 500
const SMALL = 20
const ROUNDS = 12
const SCROLL_ROUNDS = 6
const SCROLL_STEP = 90

interface Place {
  islandId: number
  row: string
}

/** Opens an island and gives the milliseconds until its first channel is painted. */
const open = (page: Page, { islandId, row }: Place) =>
  page.evaluate(
    async ([path, label]) => {
      const start = performance.now()
      location.hash = path!
      while (!document.querySelector(`[role=treeitem][aria-label="${label}"] .row`)) {
        await new Promise((done) => setTimeout(done))
      }
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)))
      return performance.now() - start
    },
    [`/channel/${islandId}/0`, row],
  )

/** Milliseconds between frames while the list scrolls by `step` pixels in each. */
const frames = (page: Page, step: number) =>
  page.evaluate(async (distance) => {
    const list = document.querySelector('.scroller')!
    const times: number[] = []
    list.scrollTop = 0
    await new Promise<void>((done) => {
      const next = (time: number) => {
        times.push(time)
        list.scrollTop += distance
        if (times.length < 60) requestAnimationFrame(next)
        else done()
      }
      requestAnimationFrame(next)
    })
    return times.slice(1).map((time, place) => time - times[place]!)
  }, step)

/** Drags the first channel to the lower end of the list, which scrolls as long as the pointer stays there. */
async function dragDown(page: Page) {
  const row = (await page.locator('[role=treeitem][aria-label="频道 1"]').boundingBox())!
  const list = (await page.locator('.scroller').boundingBox())!
  await page.mouse.move(row.x + 40, row.y + 10)
  await page.mouse.down()
  await page.mouse.move(row.x + 40, list.y + list.height - 10, { steps: 3 })
}

async function withIsland<T>(measure: (page: Page, add: (channels: number) => Promise<Place>) => Promise<T>) {
  const kivo = await openKivo()
  try {
    const { page } = await kivo.open(OWNER)
    const add = async (channels: number) => {
      const order = { method: 'POST', body: JSON.stringify({ channels, members: 50, messages: 50 }) }
      const reply = await fetch(`${kivo.service.origin}/dev/island`, order)
      return { ...((await reply.json()) as { islandId: number }), row: '频道 1' }
    }
    await open(page, NEIGHBOUR)
    return await measure(page, add)
  } finally {
    await kivo.close()
  }
}

export const figures: Figure[] = [
  {
    name: `an island of ${LARGE} channels opens, against one of ${SMALL}`,
    limit: 2,
    measure: () =>
      withIsland(async (page, add) => {
        const [small, large] = [await add(SMALL), await add(LARGE)]
        const times = { felt: [] as number[], yardstick: [] as number[] }
        for (let round = 0; round < ROUNDS; round++) {
          times.yardstick.push(await open(page, small))
          await open(page, NEIGHBOUR)
          times.felt.push(await open(page, large))
          await open(page, NEIGHBOUR)
        }
        return { felt: Math.min(...times.felt), yardstick: Math.min(...times.yardstick) }
      }),
  },
  {
    name: `the longest frame while ${LARGE} channels scroll by, against a frame at rest`,
    limit: 1.5,
    measure: () =>
      withIsland(async (page, add) => {
        const longest = { felt: [] as number[], yardstick: [] as number[] }
        for (let round = 0; round < SCROLL_ROUNDS; round++) {
          // A new one each time, since rows are drawn when they first come into view.
          await open(page, await add(LARGE))
          longest.yardstick.push(Math.max(...(await frames(page, 0))))
          longest.felt.push(Math.max(...(await frames(page, SCROLL_STEP))))
        }
        return { felt: Math.min(...longest.felt), yardstick: Math.min(...longest.yardstick) }
      }),
  },
  {
    name: `the longest frame while a channel is dragged through ${LARGE}, against a frame at rest`,
    limit: 1.5,
    measure: () =>
      withIsland(async (page, add) => {
        const longest = { felt: [] as number[], yardstick: [] as number[] }
        for (let round = 0; round < SCROLL_ROUNDS; round++) {
          await open(page, await add(LARGE))
          longest.yardstick.push(Math.max(...(await frames(page, 0))))
          await dragDown(page)
          longest.felt.push(Math.max(...(await frames(page, 0))))
          await page.keyboard.press('Escape')
          await page.mouse.up()
        }
        return { felt: Math.min(...longest.felt), yardstick: Math.min(...longest.yardstick) }
      }),
  },
]
