import { chromium } from 'playwright-core'
import { findChromium } from '../../dev/desktop/chromium'
import { median } from './frames'

const ROUNDS = 5

/** Milliseconds that something usually takes to open. What opens it gives the function that closes it again. */
export async function timeToOpen(open: () => Promise<() => Promise<unknown>>): Promise<number> {
  const times: number[] = []
  while (times.length < ROUNDS) {
    const start = performance.now()
    const close = await open()
    times.push(performance.now() - start)
    await close()
  }
  return median(times)
}

/** An empty page in a fresh browser, the yardstick of whatever opens. */
export async function openEmptyPage() {
  const browser = await chromium.launch({ executablePath: findChromium() })
  await (await browser.newPage()).goto('data:text/html,Kivo')
  return () => browser.close()
}
