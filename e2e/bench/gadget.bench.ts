import type { Figure } from '../../dev/run/bench'
import { openKivo, type Client } from '../harness/kivo'
import { openGadget } from './open-gadget'

const ROUNDS = 3

/** How long a gadget takes from the click to its first content. */
async function timeToOpen({ page }: Client, route: string, text: string): Promise<number> {
  const start = performance.now()
  await openGadget(page, `gallery.html#${route}`)
  await page.frameLocator('iframe[name=gadget]').getByText(text).first().waitFor()
  return performance.now() - start
}

/** The first and the second opening in fresh clients, the fastest of each. */
async function measure(route: string, text: string) {
  const kivo = await openKivo()
  const times: [number, number][] = []
  for (let round = 0; round < ROUNDS; round++) {
    const client = await kivo.open(kivo.accounts[0]!.nickName)
    await client.page.getByRole('navigation').first().waitFor()
    times.push([await timeToOpen(client, route, text), await timeToOpen(client, route, text)])
    await client.close()
  }
  await kivo.service.close()
  return {
    first: Math.min(...times.map(([time]) => time)),
    second: Math.min(...times.map(([, time]) => time)),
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
    name: 'the second gadget, against the first one',
    limit: 0.5,
    async measure() {
      const { first: yardstick, second: felt } = await measure('/', '组件')
      return { felt, yardstick }
    },
  },
]
