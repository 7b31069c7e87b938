import type { Figure } from '../../dev/run/bench'
import { openKivo, type Client } from '../harness/kivo'
import { median } from './frames'
import { openGadget } from './open-gadget'
import { openEmptyPage, timeToOpen } from './openings'

const ROUNDS = 5

/** How long a gadget takes from the click to its first content. */
async function timeToShow({ page }: Client, route: string, text: string): Promise<number> {
  const start = performance.now()
  await openGadget(page, `gallery.html#${route}`)
  await page.frameLocator('iframe[name=gadget]').getByText(text).first().waitFor()
  return performance.now() - start
}

/** The first and the second opening in fresh clients, as they usually are. */
async function measure(route: string, text: string) {
  const kivo = await openKivo()
  const times: [number, number][] = []
  for (let round = 0; round < ROUNDS; round++) {
    const client = await kivo.open(kivo.accounts[0]!.nickName)
    await client.page.getByRole('navigation').first().waitFor()
    times.push([await timeToShow(client, route, text), await timeToShow(client, route, text)])
    await client.close()
  }
  await kivo.service.close()
  return {
    first: median(times.map(([time]) => time)),
    second: median(times.map(([, time]) => time)),
  }
}

export const figures: Figure[] = [
  {
    name: 'an opened gadget to its first content, against an empty page with the same kit',
    limit: 1.5,
    async measure() {
      const { first: felt } = await measure('/', '组件')
      const { first: yardstick } = await measure('/empty', '群应用')
      return { felt, yardstick }
    },
  },
  {
    name: 'the second gadget, against an empty page in a fresh browser',
    limit: 1,
    async measure() {
      const { second: felt } = await measure('/', '组件')
      return { felt, yardstick: await timeToOpen(openEmptyPage) }
    },
  },
]
