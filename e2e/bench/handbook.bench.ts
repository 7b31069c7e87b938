import type { Frame } from 'playwright-core'
import type { Figure } from '../../dev/run/bench'
import { openKivo } from '../harness/kivo'
import { openGadget } from './open-gadget'

const ITEMS = 3000
const SECONDS = 4

/** Milliseconds between frames, at rest or while the list of items scrolls down. */
const frames = (gadget: Frame, step: number) =>
  gadget.evaluate(
    async ([duration, step]) => {
      const list = document.querySelector('.load-more-list')!
      const times: number[] = []
      const end = performance.now() + duration!
      while (performance.now() < end) {
        list.scrollTop += step!
        times.push(await new Promise(requestAnimationFrame))
      }
      return (times.at(-1)! - times[0]!) / (times.length - 1)
    },
    [SECONDS * 1000, step],
  )

const item = (_: unknown, place: number) => {
  const marks = { count: place % 3, wanted: 0, exchangeTag: 0 }
  return { id: 1 + place, type: 10, name: `复古沙发 ${place}`, style: '红色', picUrl: '', ...marks }
}

export const figures: Figure[] = [
  {
    name: `the time between frames while ${ITEMS} items of the handbook scroll, against rest`,
    limit: 1.1,
    async measure() {
      const kivo = await openKivo()
      try {
        const { page } = await kivo.open(kivo.accounts[0]!.nickName)
        await page.context().route('**/animalCrossingItem/listV2', (route) =>
          route.fulfill({
            headers: { 'access-control-allow-origin': '*' },
            json: { status: 0, data: { list: Array.from({ length: ITEMS }, item), hasMore: false } },
          }),
        )
        await openGadget(page, 'handbook.html#/handbook/item?type=10')
        await page.frameLocator('iframe[name=gadget]').getByText('复古沙发 9', { exact: true }).waitFor()
        const gadget = page.frame('gadget')!
        return { yardstick: await frames(gadget, 0), felt: await frames(gadget, 60) }
      } finally {
        await kivo.close()
      }
    },
  },
]
