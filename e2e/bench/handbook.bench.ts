import type { Figure } from '../../dev/run/bench'
import { openKivo } from '../harness/kivo'
import { scrolling } from './frames'
import { openGadget } from './open-gadget'

const ITEMS = 3000

const item = (_: unknown, place: number) => {
  const marks = { count: place % 3, wanted: 0, exchangeTag: 0 }
  return { id: 1 + place, type: 10, name: `复古沙发 ${place}`, style: '红色', picUrl: '', ...marks }
}

export const figures: Figure[] = [
  {
    name: `the longest frame while ${ITEMS} items of the handbook scroll, against a frame at rest`,
    limit: 1.5,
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
        return await scrolling(page.frame('gadget')!, '.load-more-list', 60)
      } finally {
        await kivo.close()
      }
    },
  },
]
