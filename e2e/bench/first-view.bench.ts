import { mkdtemp, readFile, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { build, preview } from 'vite'
import type { Figure } from '../../dev/run/bench'
import { startClient, type ClientOptions } from '../../dev/desktop/client'
import { root } from '../../dev/desktop/root'
import { startService } from '../../dev/service'
import { median } from './frames'

const ROUNDS = 5

async function debuggingPort(file: string): Promise<string> {
  for (;;) {
    const text = await readFile(file, 'utf8').catch(() => '')
    if (text.includes('\n')) return text.split('\n')[0]!
    await new Promise((later) => setTimeout(later, 10))
  }
}

/** Starts a client and gives the milliseconds until its window shows a row of a channel list, with nothing above it. */
async function timeToFirstView(options: Pick<ClientOptions, 'service' | 'storage' | 'developmentServer'>) {
  const profile = await mkdtemp(join(tmpdir(), 'kivo-'))
  const start = performance.now()
  const { ended, kill } = startClient({
    args: ['--headless', `--user-data-dir=${profile}`, '--remote-debugging-port=0'],
    quiet: true,
    ...options,
  })
  const port = await debuggingPort(join(profile, 'chromium/DevToolsActivePort'))
  const browser = await chromium.connectOverCDP(`http://127.0.0.1:${port}`)
  const page = browser.contexts()[0]!.pages()[0]!
  await page.waitForFunction(
    () => document.querySelector('[role=treeitem]') && !document.querySelector('.start-page:not(.hide)'),
  )
  await page.evaluate(() => new Promise((painted) => requestAnimationFrame(() => setTimeout(painted))))
  const time = performance.now() - start
  kill()
  await ended
  await rm(profile, { recursive: true, force: true })
  return time
}

/** Serves a page that holds the UI framework and the control kit, and nothing else. */
async function serveEmptyPage() {
  const folder = join(root, 'e2e/bench/empty-page')
  const outDir = join(root, '.cache/bench/empty-page')
  const shared = { configFile: false, root: folder, logLevel: 'error' } as const
  await build({ ...shared, build: { outDir, emptyOutDir: true, chunkSizeWarningLimit: 5000 } })
  return preview({
    ...shared,
    build: { outDir },
    preview: { port: 20_000 + Math.floor(Math.random() * 20_000) },
  })
}

export const figures: Figure[] = [
  {
    name: 'from the command to the first island, signed in, against an empty page with the same framework',
    // Quiet runs: 1.8 with Chromium 150 and with 156.
    limit: 2,
    async measure() {
      const { origin: service, close } = await startService({ port: 0 })
      const accounts = await (await fetch(`${service}/dev/accounts`)).json()
      const [account] = accounts as { uid: number; token: string; islands: { id: number }[] }[]
      const storage = {
        uid: String(account!.uid),
        token: account!.token,
        last_island_id: String(account!.islands[0].id),
        last_channel_id: '1',
      }
      const emptyPage = await serveEmptyPage()
      const felt: number[] = []
      const yardstick: number[] = []
      for (let round = 0; round < ROUNDS; round++) {
        felt.push(await timeToFirstView({ service, storage }))
        yardstick.push(
          await timeToFirstView({ service, developmentServer: emptyPage.resolvedUrls!.local[0] }),
        )
      }
      await emptyPage.close()
      await close()
      return { felt: median(felt), yardstick: median(yardstick) }
    },
  },
]
