import type { Figure } from '../../dev/run/bench'
import { openKivo, type Client } from '../harness/kivo'
import { median } from './frames'
import { openGadget } from './open-gadget'
import { openEmptyPage, timeToOpen } from './openings'

const ROUNDS = 5

/** Pages of one gadget, each with its first content. */
const FULL = { route: '/', text: '组件' }
const EMPTY = { route: '/empty', text: '群应用' }

/** How long a page takes from the click to its first content. */
async function timeToShow({ page }: Client, { route, text }: typeof FULL): Promise<number> {
  const start = performance.now()
  await openGadget(page, `gallery.html#${route}`)
  await page.frameLocator('iframe[name=gadget]').getByText(text).first().waitFor()
  return performance.now() - start
}

/** The first and the second opening of each page in fresh clients, as they usually are. */
async function measure(...pages: (typeof FULL)[]) {
  const kivo = await openKivo()
  const openings = pages.map((page) => ({ page, first: [] as number[], second: [] as number[] }))
  // By turns, so that a busy moment strikes them all.
  for (let round = 0; round < ROUNDS; round++) {
    for (const { page, first, second } of openings) {
      const client = await kivo.open(kivo.accounts[0]!.nickName)
      await client.page.getByRole('navigation').first().waitFor()
      first.push(await timeToShow(client, page))
      second.push(await timeToShow(client, page))
      await client.close()
    }
  }
  await kivo.service.close()
  return openings.map(({ first, second }) => ({ first: median(first), second: median(second) }))
}

export const figures: Figure[] = [
  {
    name: 'an opened gadget to its first content, against an empty page with the same kit',
    limit: 1.5,
    async measure() {
      const [full, empty] = await measure(FULL, EMPTY)
      return { felt: full!.first, yardstick: empty!.first }
    },
  },
  {
    name: 'the second gadget, against an empty page in a fresh browser',
    limit: 1,
    async measure() {
      const [full] = await measure(FULL)
      return { felt: full!.second, yardstick: await timeToOpen(openEmptyPage) }
    },
  },
]
