import { EventEmitter, once } from 'node:events'
import { setTimeout as wait } from 'node:timers/promises'
import { chromium, openPage, type Page } from './browser'
import type { Session } from './cdp'
import { shellEvent } from './events'
import { markVisibility } from './page-world'
import { attachPreload } from './preload'
import { headless } from './profile'
import { fromLoopback, toLoopback } from './schemes'
import { Session as WebSession } from './session'

export interface WebPreferences {
  partition?: string
  preload?: string
  additionalArguments?: string[]
  backgroundThrottling?: boolean
}

type OpenHandler = (details: { url: string }) => { action: 'allow' | 'deny' }

const PATIENCE_MS = 1000
let lastId = 0

/** The web page of a window; its preload script runs in a script world of its own. */
export class WebContents extends EventEmitter {
  readonly id = ++lastId
  readonly mainFrame = { url: '', parent: null }
  readonly session: WebSession
  /** The page with everything attached that has to be there before it loads an address. */
  readonly page: Promise<Page>

  /** What went wrong in the page. */
  readonly errors: string[] = []

  #deliver?: (channel: string, values: unknown[]) => void
  #openHandler?: OpenHandler
  #hostNavigates = false
  /** The address that the host opened first. */
  #home = ''
  /** Fills the local storage of a profile that is new. */
  #storageScript?: string
  #state: 'open' | 'crashed' | 'destroyed' = 'open'
  #isHidden = false

  constructor(private readonly preferences: WebPreferences = {}) {
    super()
    this.session = WebSession.of(preferences.partition)
    this.page = this.#open(preferences)
    // `loadURL` tells of a failure.
    this.page.catch(() => {})
  }

  async #open({ preload, additionalArguments = [] }: WebPreferences): Promise<Page> {
    const page = await openPage(await this.session.context())
    const { targetId, session: cdp } = page
    await this.#watchTarget(targetId)
    this.#watchNavigation(cdp, targetId)
    cdp.on('Page.windowOpen', ({ url }) => this.#openHandler?.({ url: fromLoopback(url) }))
    cdp.on('Page.javascriptDialogOpening', ({ type }) => {
      if (type === 'beforeunload') cdp.send('Page.handleJavaScriptDialog', { accept: true }).catch(() => {})
    })
    await Promise.all([
      cdp.send('Page.enable'),
      cdp.send('Page.setLifecycleEventsEnabled', { enabled: true }),
      cdp.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] }),
      headless && cdp.send('Emulation.setFocusEmulationEnabled', { enabled: true }),
    ])
    if (preload) {
      await this.#watchErrors(cdp)
      this.#deliver = await attachPreload(cdp, targetId, { preload, additionalArguments }, this)
      await this.#fillStorage(cdp, process.env.KIVO_STORAGE || '{}')
    }
    return page
  }

  async #fillStorage(cdp: Session, storage: string): Promise<void> {
    const earlier = this.#storageScript
    if (earlier) await cdp.send('Page.removeScriptToEvaluateOnNewDocument', { identifier: earlier })
    const source = `if (window === top && origin !== 'null' && !localStorage.length)
      Object.assign(localStorage, ${storage})`
    const { identifier } = await cdp.send('Page.addScriptToEvaluateOnNewDocument', { source })
    this.#storageScript = identifier
  }

  async #watchTarget(targetId: string): Promise<void> {
    const { browser } = await chromium()
    browser.on('Target.targetDestroyed', (target) => {
      if (target.targetId === targetId) this.#end()
    })
    browser.on('Target.targetCrashed', (target) => {
      if (target.targetId !== targetId) return
      this.#state = 'crashed'
      this.emit('render-process-gone', shellEvent(), { reason: 'crashed', exitCode: target.errorCode })
    })
    // The page's requests for new windows go to the open handler; the windows themselves are never kept.
    browser.on('Target.targetCreated', ({ targetInfo }) => {
      if (targetInfo.openerId === targetId) {
        browser.send('Target.closeTarget', { targetId: targetInfo.targetId }).catch(() => {})
      }
    })
  }

  async #watchErrors(cdp: Session): Promise<void> {
    const note = (error: string) => {
      this.errors.push(error)
      console.error('page:', error)
    }
    cdp.on('Runtime.exceptionThrown', ({ exceptionDetails: { text, exception } }) =>
      note(exception?.description ?? text),
    )
    cdp.on('Runtime.consoleAPICalled', ({ type, args }) => {
      if (type === 'error') note(args.map(({ value, description }) => description ?? String(value)).join(' '))
    })
    cdp.on('Log.entryAdded', ({ entry: { level, text, url } }) => {
      if (level === 'error') note([text, url].filter(Boolean).join(' '))
    })
    await cdp.send('Log.enable')
  }

  #watchNavigation(cdp: Session, topFrame: string): void {
    cdp.on('Page.frameNavigated', ({ frame }) => {
      if (frame.id !== topFrame) return
      this.#hostNavigates = false
      this.mainFrame.url = fromLoopback(frame.url)
      if (this.#isHidden) this.markVisibility(true)
      this.emit('did-navigate', shellEvent(), this.mainFrame.url, 200, 'OK')
    })
    cdp.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId === topFrame) this.mainFrame.url = fromLoopback(url)
    })
    cdp.on('Page.loadEventFired', () => this.emit('did-finish-load', shellEvent()))
    cdp.on('Page.lifecycleEvent', ({ frameId, name }) => {
      if (frameId === topFrame && name === 'firstContentfulPaint') this.emit('first-paint')
    })
    cdp.on('Fetch.requestPaused', ({ requestId, frameId, request, redirectedRequestId }) => {
      const isTop = frameId === topFrame
      const allowed = !isTop || redirectedRequestId || this.#mayNavigate(fromLoopback(request.url))
      const prepared = isTop && allowed ? this.session.preparePage(this, request.url) : Promise.resolve()
      prepared
        .then(() =>
          allowed
            ? cdp.send('Fetch.continueRequest', { requestId })
            : cdp.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' }),
        )
        .catch(() => {})
    })
  }

  /** The host can refuse a navigation that the page starts. */
  #mayNavigate(url: string): boolean {
    if (this.#hostNavigates) return true
    const event = shellEvent({ url, isMainFrame: true })
    this.emit('will-navigate', event, url)
    return !event.defaultPrevented
  }

  #end(): void {
    if (this.#state === 'destroyed') return
    this.#state = 'destroyed'
    this.emit('destroyed')
  }

  send(channel: string, ...values: unknown[]): void {
    if (this.#state === 'open') this.#deliver?.(channel, values)
  }

  /** Settles when the page has loaded, or has gone before that. */
  async loadURL(address: string): Promise<void> {
    const { session } = await this.page
    this.#home ||= address
    this.#hostNavigates = true
    const aborter = new AbortController()
    const { signal } = aborter
    const outcome = Promise.race([
      once(this, 'did-finish-load', { signal }),
      ...['render-process-gone', 'destroyed'].map(async (event) => {
        await once(this, event, { signal })
        throw new Error(`The page has gone before it loaded ${address}`)
      }),
    ])
    const { errorText } = await session.send('Page.navigate', { url: toLoopback(address) })
    if (!errorText) await outcome.finally(() => aborter.abort())
    else throw new Error(`${errorText} loading ${address}`)
  }

  /** Leaves the page, and everything that it has kept. */
  async clear(): Promise<void> {
    const { session } = await this.page
    await this.loadURL('about:blank')
    const origin = new URL(toLoopback(this.#home)).origin
    await session.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' })
    await session.send('Network.clearBrowserCookies')
    const { browser } = await chromium()
    await browser.send('Browser.resetPermissions', { browserContextId: await this.session.context() })
  }

  /** Opens the first address as in a new profile, whose local storage holds this. */
  async openAnew(storage: object): Promise<void> {
    const { session } = await this.page
    // Only the page itself reaches what is kept for its window alone.
    const source = `if (window === top && origin !== 'null') { localStorage.clear(); sessionStorage.clear() }`
    const { identifier } = await session.send('Page.addScriptToEvaluateOnNewDocument', { source })
    await this.#fillStorage(session, JSON.stringify(storage))
    await this.loadURL(this.#home)
    await session.send('Page.removeScriptToEvaluateOnNewDocument', { identifier })
  }

  /** Lets the page run what it does before it goes; one that has crashed or still loads may not answer. */
  async close(): Promise<void> {
    const { session, targetId } = await this.page
    const { browser } = await chromium()
    if (!this.isCrashed()) {
      session.send('Page.close').catch(() => {})
      await Promise.race([once(this, 'destroyed'), wait(PATIENCE_MS, undefined, { ref: false })])
    }
    if (!this.isDestroyed()) await browser.send('Target.closeTarget', { targetId })
  }

  /** Runs a function in the page as if the user had asked for it. */
  async run<Value>(work: (value: Value) => unknown, value?: Value): Promise<void> {
    const { session } = await this.page
    const expression = `(${work})(${JSON.stringify(value) ?? ''})`
    const { exceptionDetails } = await session.send('Runtime.evaluate', {
      expression,
      awaitPromise: true,
      userGesture: true,
    })
    if (exceptionDetails) throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text)
  }

  /** A page that isn't throttled doesn't hear that its window is out of sight. */
  markVisibility(isHidden: boolean): void {
    if (this.preferences.backgroundThrottling === false) return
    this.#isHidden = isHidden
    this.run(markVisibility, isHidden).catch(() => {})
  }

  isDestroyed(): boolean {
    return this.#state === 'destroyed'
  }

  isCrashed(): boolean {
    return this.#state === 'crashed'
  }

  setWindowOpenHandler(handler: OpenHandler): void {
    this.#openHandler = handler
  }

  /** Chromium's own tools are a key press away in a window that a person sees. */
  openDevTools(): void {}
}
