import type { Figure } from '../../dev/run/bench'
import { openKivo } from '../harness/kivo'
import { scrolling } from './frames'

const ISLANDS = 200
const SCROLL_STEP = 60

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
        return await scrolling(page, '.islands', SCROLL_STEP)
      } finally {
        await close()
      }
    },
  },
]
