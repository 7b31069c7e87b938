import type { Figure } from '../../dev/run/bench'
import { openKivo } from '../harness/kivo'
import { median } from './frames'

const ROUNDS = 24

/** Goes to and fro between the first two islands and gives the frames until each showed its messages. */
async function switchIslands(rounds: number): Promise<number[]> {
  const nextFrame = () => new Promise(requestAnimationFrame)
  const tiles = document.querySelectorAll<HTMLElement>('.island-tile')
  const newest = () => [...document.querySelectorAll('.msg-item')].at(-1)?.id
  const known: (string | undefined)[] = []
  const counts: number[] = []
  for (let round = 0; round < rounds; round++) {
    const place = round % 2
    const left = newest()
    await nextFrame()
    tiles[place]!.click()
    let frames = 0
    do {
      await nextFrame()
      frames++
    } while (known[place] ? newest() !== known[place] : !newest() || newest() === left)
    if (known[place]) counts.push(frames)
    known[place] = newest()
    // The user looks at it, and the service tells what has changed.
    await new Promise((done) => setTimeout(done, 500))
  }
  return counts
}

export const figures: Figure[] = [
  {
    name: 'an island that was seen before shows its messages, against the next frame',
    limit: 1.3,
    async measure() {
      const { service, open, close } = await openKivo()
      try {
        const order = { method: 'POST', body: JSON.stringify({ channels: 40, members: 200, messages: 200 }) }
        for (let count = 0; count < 2; count++) await fetch(`${service.origin}/dev/island`, order)
        const { page } = await open('阿狸不熬夜')
        await page.locator('.island-tile').nth(1).waitFor()
        await page.locator('.start-page').waitFor({ state: 'detached' })
        return { felt: median(await page.evaluate(switchIslands, ROUNDS)), yardstick: 1 }
      } finally {
        await close()
      }
    },
  },
]
