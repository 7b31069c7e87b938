import { randomUUID } from 'node:crypto'
import { EventEmitter } from 'node:events'
import { readFileSync } from 'node:fs'
import type { CDPSession, Page } from 'playwright-core'
import { fromLoopback, openPage, syncAnswers, toLoopback } from './browser'
import { shellEvent } from './events'
import { ipcMain, toText } from './ipc'
import { joinWorlds, preloadModule } from './page-world'

export interface WebPreferences {
  preload?: string
  additionalArguments?: string[]
}

interface PageMessage {
  channel: string
  values: unknown[]
  /** Numbers a message that waits for an answer. */
  question?: number
}

type OpenHandler = (details: { url: string }) => { action: 'allow' | 'deny' }

const WORLD = 'preload'
let lastId = 0

/** The web page of a window; its preload script runs in a script world of its own. */
export class WebContents extends EventEmitter {
  readonly id = ++lastId
  readonly mainFrame = { url: '', parent: null }
  /** The page with everything attached that has to be there before it loads an address. */
  readonly page: Promise<Page>

  /** What went wrong in the page. */
  readonly errors: string[] = []

  readonly #secret = randomUUID()
  #cdp?: CDPSession
  #preloadWorld?: number
  #openHandler?: OpenHandler
  #hostNavigates = false
  #state: 'open' | 'crashed' | 'destroyed' = 'open'

  constructor(preferences: WebPreferences = {}) {
    super()
    this.page = this.#open(preferences)
    this.page.catch((error: Error) => {
      console.error(error.message)
      process.exit(1)
    })
  }

  async #open({ preload, additionalArguments = [] }: WebPreferences): Promise<Page> {
    const page = await openPage()
    const cdp = await page.context().newCDPSession(page)
    this.#cdp = cdp
    page.on('close', () => this.#end())
    page.on('crash', () => {
      this.#state = 'crashed'
      this.emit('render-process-gone', shellEvent(), { reason: 'crashed', exitCode: 139 })
    })
    page.on('pageerror', (error) => this.#note(error.stack ?? error.message))
    page.on('console', (message) => {
      if (message.type() === 'error') this.#note(message.text())
    })
    // The page's requests for new windows go to the open handler; the windows themselves are never kept.
    page.on('popup', (popup) => void popup.close())
    cdp.on('Page.windowOpen', ({ url }) => this.#openHandler?.({ url: fromLoopback(url) }))

    const { frameTree } = await cdp.send('Page.getFrameTree')
    this.#watchNavigation(cdp, frameTree.frame.id)
    await Promise.all([
      cdp.send('Page.enable'),
      cdp.send('Page.setLifecycleEventsEnabled', { enabled: true }),
      cdp.send('Fetch.enable', { patterns: [{ resourceType: 'Document' }] }),
      preload && this.#attachPreload(cdp, frameTree.frame.id, preload, additionalArguments),
    ])
    return page
  }

  #note(error: string): void {
    this.errors.push(error)
    console.error('page:', error)
  }

  #watchNavigation(cdp: CDPSession, topFrame: string): void {
    cdp.on('Page.frameNavigated', ({ frame }) => {
      if (frame.id !== topFrame) return
      this.mainFrame.url = fromLoopback(frame.url)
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
      const allowed =
        frameId !== topFrame || redirectedRequestId || this.#mayNavigate(fromLoopback(request.url))
      const answer = allowed
        ? cdp.send('Fetch.continueRequest', { requestId })
        : cdp.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
      answer.catch(() => {})
    })
  }

  /** The host can refuse a navigation that the page starts. */
  #mayNavigate(url: string): boolean {
    if (this.#hostNavigates) {
      this.#hostNavigates = false
      return true
    }
    const event = shellEvent({ url, isMainFrame: true })
    this.emit('will-navigate', event, url)
    return !event.defaultPrevented
  }

  async #attachPreload(
    cdp: CDPSession,
    topFrame: string,
    file: string,
    extraArguments: string[],
  ): Promise<void> {
    const binding = `send_${this.#secret.replaceAll('-', '')}`
    const syncPath = `/${this.#secret}`
    const secret = JSON.stringify(this.#secret)
    const processPart = JSON.stringify({
      argv: [...process.argv, ...extraArguments],
      env: process.env,
      platform: process.platform,
      versions: process.versions,
    })
    syncAnswers.set(syncPath, (question) => this.#answerNow(JSON.parse(question) as PageMessage))
    cdp.on('Runtime.executionContextCreated', ({ context }) => {
      const { frameId } = context.auxData as { frameId: string }
      if (context.name === WORLD && frameId === topFrame) this.#preloadWorld = context.id
    })
    cdp.on('Runtime.bindingCalled', ({ name, payload }) => {
      if (name === binding) this.#receive(JSON.parse(payload) as PageMessage)
    })

    await Promise.all([
      cdp.send('Runtime.enable'),
      cdp.send('Runtime.addBinding', { name: binding, executionContextName: WORLD }),
      cdp.send('Page.addScriptToEvaluateOnNewDocument', {
        source: `if (window === top) (${joinWorlds})(${secret}, 'page', '${WORLD}', [
          (name, api) => void Object.defineProperty(window, name, { value: Object.freeze(api), enumerable: true })
        ])`,
      }),
      cdp.send('Page.addScriptToEvaluateOnNewDocument', {
        source: `if (window === top && origin !== 'null' && !localStorage.length)
          Object.assign(localStorage, ${process.env.KIVO_STORAGE || '{}'})`,
      }),
      cdp.send('Page.addScriptToEvaluateOnNewDocument', {
        worldName: WORLD,
        source: `if (window === top) {
          const callPage = (${joinWorlds})(${secret}, '${WORLD}', 'page', [])
          const electron = (${preloadModule})(callPage, '${binding}', '${syncPath}');
          (function (require, process, module, exports) {${readFileSync(file, 'utf8')}
          })(() => electron, ${processPart}, { exports: {} }, {})
        }`,
      }),
    ])
  }

  #messageEvent() {
    return { ...shellEvent(), sender: this, senderFrame: this.mainFrame, returnValue: undefined as unknown }
  }

  #answerNow({ channel, values }: PageMessage): string {
    const event = this.#messageEvent()
    ipcMain.emit(channel, event, ...values)
    return toText([event.returnValue])
  }

  #receive({ channel, values, question }: PageMessage): void {
    const event = this.#messageEvent()
    if (question === undefined) {
      ipcMain.emit(channel, event, ...values)
      return
    }
    ipcMain.answer(channel, event, values).then(
      (value) => this.#deliver({ question, values: [value] }),
      (error) => this.#deliver({ question, values: [], error: String(error) }),
    )
  }

  #deliver(message: object): void {
    if (this.#state !== 'open' || !this.#preloadWorld) return
    const expression = `kivoDeliver(${JSON.stringify(toText(message))})`
    this.#cdp?.send('Runtime.evaluate', { contextId: this.#preloadWorld, expression }).catch(() => {})
  }

  #end(): void {
    if (this.#state === 'destroyed') return
    this.#state = 'destroyed'
    syncAnswers.delete(`/${this.#secret}`)
    this.emit('destroyed')
  }

  send(channel: string, ...values: unknown[]): void {
    this.#deliver({ channel, values })
  }

  async loadURL(address: string): Promise<void> {
    const page = await this.page
    this.#hostNavigates = true
    await page.goto(toLoopback(address), { waitUntil: 'load', timeout: 0 })
  }

  /** Lets the page run what it does before it goes. */
  close(): void {
    const runBeforeUnload = !this.isCrashed()
    void this.page.then((page) => page.close({ runBeforeUnload })).catch(() => {})
  }

  reload(): void {
    this.#hostNavigates = true
    void this.page.then((page) => page.reload()).catch(() => {})
  }

  getURL(): string {
    return this.mainFrame.url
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
