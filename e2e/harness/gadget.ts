import { join } from 'node:path'
import { chromium, type Frame, type Page } from 'playwright-core'
import { afterAll, afterEach, expect, inject } from 'vitest'
import { GADGET_SETTINGS, type BridgeOperations, type BridgeReply } from '../../contract/gadget-bridge'
import { settingsForService } from '../../contract/service-settings'
import { root } from '../../dev/desktop/root'
import { startService } from '../../dev/service'
import { PATIENCE_MS } from './kivo'
import { talkTo } from './service'

export { hold } from './kivo'

const origin = (process.env.KIVO_DEV_SERVER ?? 'http://app.localhost').replace(/\/$/, '')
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
const hostPage = (path: string, storage: object, settings: object) => `<!doctype html>
<style>body { margin: 0 } iframe { display: block; width: 100vw; height: 100vh; border: 0 }</style>
<script>
  Object.assign(localStorage, ${JSON.stringify(storage)})
  sessionStorage.setItem('${GADGET_SETTINGS}', ${JSON.stringify(JSON.stringify(settings))})
  addEventListener('message', async ({ data, ports: [port] }) => port?.postMessage(await answerBridge(data)))
</script>
<iframe name="gadget" src="${path}"></iframe>`

/**
 * A service for the tests of one gadget page, and the shared browser with a host that only answers what the test lets it
 * answer. The file fails if a page raised an error.
 */
export async function startGadget() {
  const service = await startService({ port: 0 })
  const talk = await talkTo(service.origin)
  const browser = await chromium.connect(inject('browser'))
  const errors: string[] = []
  const pages: Page[] = []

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
    const context = await browser.newContext({ viewport: FRAME, locale: 'zh-CN', userAgent })
    context.setDefaultTimeout(PATIENCE_MS)
    const page = await context.newPage()
    pages.push(page)
    page.on('pageerror', (error) => errors.push(String(error)))
    await page.exposeFunction('answerBridge', ({ event, params = '{}' }: Request) => {
      const given = JSON.parse(params) as never
      calls.push([event, given])
      const reply = all[event]?.(given) ?? { status: -1, data: null, message: '功能开发中' }
      return { data: JSON.stringify(reply) }
    })
    if (!process.env.KIVO_DEV_SERVER) {
      await context.route(`${origin}/**`, (route) =>
        route.fulfill({ path: join(root, 'dist/ui', new URL(route.request().url()).pathname) }),
      )
    }
    const storage = { ...(as && { uid, token }), THEME_SETTING: JSON.stringify({ theme }) }
    const body = hostPage(`/gadget/${path}`, storage, settingsForService(service.origin))
    await context.route(`${origin}/host`, (route) =>
      route.fulfill({ contentType: 'text/html; charset=utf-8', body }),
    )
    await page.goto(`${origin}/host`)
    return { page, gadget: page.frame('gadget') as Frame, calls }
  }

  /** Pictures of the page for whoever looks at them, in `.cache/shots`. */
  const shot = async ({ page }: { page: Page }, name: string) => {
    if (process.env.KIVO_SHOTS) await page.screenshot({ path: join(root, `.cache/shots/${name}.png`) })
  }

  afterEach(async ({ task }) => {
    if (task.result?.state === 'fail') {
      const name = task.name.replaceAll(/[\\/:*?"<>|]/g, ' ')
      await pages.at(-1)?.screenshot({ path: join(root, `.cache/shots/failed-${name}.png`) })
    }
    await Promise.all(pages.splice(0).map((page) => page.context().close()))
  })
  afterAll(async () => {
    await browser.close()
    await service.close()
    expect(errors).toEqual([])
  })
  return { service, open, shot, ...talk }
}
