import { chromium } from 'playwright-core'
import { findChromium } from '../../dev/desktop/chromium'
import type { Figure } from '../../dev/run/bench'
import { openKivo } from '../harness/kivo'

const ROUNDS = 3

async function fastest(work: () => Promise<() => Promise<unknown>>): Promise<number> {
  const times: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    const start = performance.now()
    const close = await work()
    times.push(performance.now() - start)
    await close()
  }
  return Math.min(...times)
}

async function openEmptyPage() {
  const browser = await chromium.launch({ executablePath: findChromium() })
  await (await browser.newPage()).goto('data:text/html,Kivo')
  return () => browser.close()
}

export const figures: Figure[] = [
  {
    name: 'the client from its start to its first screen, against an empty page in a fresh browser',
    limit: 4,
    async measure() {
      const kivo = await openKivo()
      const felt = await fastest(async () => (await kivo.open()).close)
      const yardstick = await fastest(openEmptyPage)
      await kivo.close()
      return { felt, yardstick }
    },
  },
]
