import { chromium, firefox, type Browser, type BrowserContextOptions, type Page } from 'playwright-core'
import { inject } from 'vitest'
import { siteOf } from '../../contract/service-settings'
import { CAUSED, PATIENCE_MS, type openKivo } from './kivo'
import { followToasts } from './toasts'

type Kivo = Pick<Awaited<ReturnType<typeof openKivo>>, 'service' | 'accountOf'>

/** Takes hold of the browser that all tests of single pages share: Chromium, or the Firefox that `KIVO_FIREFOX` names. */
export const connectBrowser = (): Promise<Browser> =>
  (process.env.KIVO_FIREFOX ? firefox : chromium).connect(inject('browser'))

/**
 * Firefox writes these down by itself, as Chromium does, but Playwright takes them for errors of the page: what its policy
 * kept out, requests that were cut, and modules that a page had no more time to load.
 */
const WRITTEN_DOWN =
  /^(?:\w*Error: )?(?:Content-Security-Policy|Cross-Origin Request Blocked|The operation was aborted|error loading dynamically imported)/

/** Hands over the errors that the scripts of a page raise. */
export const hearErrors = (page: Page, hear: (error: Error) => void) =>
  page.on('pageerror', (error) => WRITTEN_DOWN.test(String(error)) || hear(error))

/** Fails with the errors themselves, which the report of a whole run would shorten. */
export function failOn(errors: string[]): void {
  if (errors.length) throw new Error(errors.join('\n'))
}

/** The client in a browser, as the web site of the file's service shows it. */
export function useBrowser({ service, accountOf }: Kivo, connect = connectBrowser) {
  const site = siteOf(service.origin)
  const errors: string[] = []
  let browser: Promise<Browser> | undefined

  /** Opens a path of the site in a browser of its own, signed in as the seeded account of this name if one is given. */
  async function open(path: string, nickName?: string, options: BrowserContextOptions = {}): Promise<Page> {
    browser ??= connect()
    const { uid, token } = nickName ? accountOf(nickName) : {}
    const session = token ? { uid: String(uid), token } : {}
    const localStorage = Object.entries(session).map(([name, value]) => ({ name, value }))
    const context = await (
      await browser
    ).newContext({
      locale: 'zh-CN',
      viewport: { width: 1300, height: 800 },
      permissions: ['microphone'],
      storageState: { cookies: [], origins: [{ origin: site, localStorage }] },
      ...options,
    })
    context.setDefaultTimeout(PATIENCE_MS)
    const page = await context.newPage()
    hearErrors(page, (error) => {
      if (!CAUSED.test(String(error))) errors.push(`${page.url()}: ${error.stack ?? error}`)
    })
    await followToasts(page)
    await page.goto(site + path)
    return page
  }

  /** Gives the errors that the pages raised. */
  async function close(): Promise<string[]> {
    await (await browser)?.close()
    return errors
  }
  return { open, close }
}
