import { join } from 'node:path'
import type { Frame, Page } from 'playwright-core'
import { afterAll, afterEach, inject } from 'vitest'
import { GADGET_SETTINGS, type BridgeOperations, type BridgeReply } from '../../contract/gadget-bridge'
import { settingsForService } from '../../contract/service-settings'
import { root } from '../../dev/desktop/root'
import { startService } from '../../dev/service'
import { tellBarriers } from './barriers'
import { connectBrowser, failOn, hearErrors } from './browser'
import { PATIENCE_MS } from './kivo'
import { talkTo } from './service'

export { hold } from './kivo'

const origin = inject('pages')
const FRAME = { width: 414, height: 750 }

type Answers = {
  [K in keyof BridgeOperations]?: (
    params: BridgeOperations[K]['params'],
  ) => BridgeReply<BridgeOperations[K]['reply']>
}
interface Request {
  event: keyof BridgeOperations
  params?: string
}

interface PageOptions {
  /** Who uses the page; nobody when it is left out. */
  as?: string
  theme?: 'theme-dark' | 'theme-light'
  /** By its name the page knows where it runs. */
  userAgent?: string
  /** What the host does; it refuses everything else beyond the start of a page. */
  answers?: Answers
}

const done = <Data>(data: Data) => ({ status: 0, data })

/** The page around a gadget: it hands requests over to the test. */
const HOST_PAGE = `<!doctype html>
<style>body { margin: 0 } iframe { display: block; width: 100vw; height: 100vh; border: 0 }</style>
<body>
<script>
  addEventListener('message', async ({ data, ports: [port] }) => port?.postMessage(await answerBridge(data)))
</script>`

/** Puts a gadget into its host page, and settles when it has loaded. It runs in the page. */
function showGadget({ path, storage, settings }: { path: string; storage: object; settings: object }) {
  Object.assign(localStorage, storage)
  Object.assign(sessionStorage, settings)
  const frame = document.createElement('iframe')
  Object.assign(frame, { name: 'gadget', src: path })
  return new Promise<void>((loaded) => {
    frame.onload = () => loaded()
    document.body.append(frame)
  })
}

interface Host {
  page: Page
  answer: (request: Request) => unknown
  /** Whether it may show gadgets for other tests too. */
  isUsual: boolean
}

const browser = await connectBrowser()
/** Host pages that show a file's gadgets one after another: to start one costs the machine several times as much. */
const free: Host[] = []
/** How many host pages a worker keeps; few tests need more. */
const MOST_KEPT = 4
/** What the pages of the present file have raised. */
const errors: string[] = []

async function startHost(userAgent?: string): Promise<Host> {
  const context = await browser.newContext({ viewport: FRAME, locale: 'zh-CN', userAgent })
  context.setDefaultTimeout(PATIENCE_MS)
  const page = await context.newPage()
  const host: Host = { page, answer: () => {}, isUsual: !userAgent }
  hearErrors(page, (error) => errors.push(String(error)))
  await page.exposeFunction('answerBridge', (request: Request) => host.answer(request))
  await page.route(`${origin}/host`, (route) =>
    route.fulfill({ contentType: 'text/html; charset=utf-8', body: HOST_PAGE }),
  )
  await page.goto(`${origin}/host`)
  // While there is a route, Chromium keeps nothing of what it loads.
  await page.unrouteAll()
  return host
}

/** Makes a host page as new for another gadget. */
async function clear({ page }: Host): Promise<void> {
  const context = page.context()
  await Promise.all([page, context].map((routed) => routed.unrouteAll({ behavior: 'ignoreErrors' })))
  await page.evaluate(() => {
    document.querySelector('iframe')?.remove()
    localStorage.clear()
    sessionStorage.clear()
  })
  await Promise.all([context.clearCookies(), context.clearPermissions(), context.setOffline(false)])
}

/** Keeps a host page for other tests if it can be as new. */
async function leave(host: Host, hasFailed: boolean): Promise<void> {
  const { page, isUsual } = host
  const context = page.context()
  const isAlone = context.pages().length === 1 && page.url() === `${origin}/host`
  if (hasFailed || !isUsual || !isAlone || free.length >= MOST_KEPT) return context.close()
  await clear(host)
  free.push(host)
}

/**
 * A service for the tests of one gadget page, and the shared browser with a host that only answers what the test lets
 * it answer. The file fails if a page raised an error.
 */
export async function startGadget() {
  const service = await startService({ port: 0 })
  const talk = await talkTo(service.origin)
  const hosts: Host[] = []

  /** Opens a page such as `currency.html#/user-home?islandId=1001`. */
  async function open(path: string, { as, theme = 'theme-dark', userAgent, answers = {} }: PageOptions = {}) {
    const { uid, token } = as ? talk.accountOf(as) : { uid: 0, token: '' }
    const calls: [operation: string, params: unknown][] = []
    const all: Answers = {
      'kivo.getSystemInfo': () =>
        done({
          version: '1.0.0',
          clientType: 5,
          safeAreaTop: 0,
          safeAreaBottom: 0,
          themeMode: theme === 'theme-dark' ? 'night' : 'light',
        }),
      'kivo.getLoginedUserInfoSync': () => done({ accountInfo: { uid }, tokenInfo: { token } }),
      ...answers,
    }
    const host = (!userAgent && free.pop()) || (await startHost(userAgent))
    hosts.push(host)
    host.answer = ({ event, params = '{}' }) => {
      const given = JSON.parse(params) as never
      calls.push([event, given])
      const reply = all[event]?.(given) ?? { status: -1, data: null, message: '功能开发中' }
      return { data: JSON.stringify(reply) }
    }
    const { page } = host
    await page.evaluate(showGadget, {
      path: `/gadget/${path}`,
      storage: { ...(as && { uid, token }), THEME_SETTING: JSON.stringify({ theme }) },
      settings: { [GADGET_SETTINGS]: JSON.stringify(settingsForService(service.origin)) },
    })
    return { page, gadget: page.frame('gadget') as Frame, calls }
  }

  /** Pictures of the page for whoever looks at them, in `.cache/shots`. */
  const shot = async ({ page }: { page: Page }, name: string) => {
    if (!process.env.KIVO_SHOTS) return
    await page.screenshot({ path: join(root, `.cache/shots/${name}.png`) })
    await tellBarriers(name, page.frame('gadget'))
  }

  afterEach(async ({ task }) => {
    const hasFailed = task.result?.state === 'fail'
    if (hasFailed) {
      const name = task.name.replaceAll(/[\\/:*?"<>|]/g, ' ')
      await hosts.at(-1)?.page.screenshot({ path: join(root, `.cache/shots/failed-${name}.png`) })
    }
    await Promise.all(hosts.splice(0).map((host) => leave(host, hasFailed)))
  })
  afterAll(async () => {
    // A gadget has a process of its own, which can still remember the settings of the last service for a moment.
    await Promise.all(free.splice(0).map(({ page }) => page.context().close()))
    await service.close()
    failOn(errors.splice(0))
  })
  return { service, open, shot, ...talk }
}
