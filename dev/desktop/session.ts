import { app } from './app'
import { chromium } from './browser'
import { askBeforeCopying } from './page-world'
import { FRAME_QUESTION, fromLoopback, GADGET_SCRIPT, syncAnswers } from './schemes'

interface Reply {
  url: string
  resourceType: 'image'
  initiatorOrigin?: string
  frame?: { url: string }
  responseHeaders: Record<string, string[]>
}
type ReplyListener = (reply: Reply, answer: (decision: { cancel?: boolean }) => void) => void

type Check = (contents: unknown, permission: string, origin: string, asker: object) => boolean

let replyListener: ReplyListener | undefined

/** Asks a listener about each picture of any session; the host looks at whose page it is for. */
function watchPictures(listener: ReplyListener): void {
  const isWatching = replyListener !== undefined
  replyListener = listener
  if (isWatching) return
  void chromium().then(async ({ browser }) => {
    browser.on('Fetch.requestPaused', async ({ requestId, request, frameId, responseHeaders = [] }) => {
      const { Referer: page } = request.headers
      // A frame with a process of its own is a target under its own name; others are part of their page.
      const frame = await browser.send('Target.getTargetInfo', { targetId: frameId }).then(
        ({ targetInfo }) => ({ url: fromLoopback(targetInfo.url) }),
        () => undefined,
      )
      const reply = {
        url: fromLoopback(request.url),
        resourceType: 'image' as const,
        initiatorOrigin: page ? fromLoopback(page) : 'null',
        frame,
        responseHeaders: Object.fromEntries(responseHeaders.map(({ name, value }) => [name, [value]])),
      }
      replyListener!(reply, ({ cancel }) => {
        const decided = cancel
          ? browser.send('Fetch.failRequest', { requestId, errorReason: 'BlockedByClient' })
          : browser.send('Fetch.continueRequest', { requestId })
        // The page may have gone meanwhile.
        decided.catch(() => {})
      })
    })
    const patterns = [{ resourceType: 'Image' as const, requestStage: 'Response' as const }]
    await browser.send('Fetch.enable', { patterns })
  })
}

/** What the shell calls a permission, and what Chromium calls it. */
const PERMISSIONS = {
  'clipboard-read': ['clipboardReadWrite'],
  'clipboard-sanitized-write': ['clipboardSanitizedWrite'],
  geolocation: ['geolocation'],
  media: ['audioCapture', 'videoCapture'],
  notifications: ['notifications'],
} as const

/** A jar of cookies and storage with the permissions of its pages. */
export class Session {
  #check: Check = () => true
  /** The client's own page. */
  #client: unknown
  readonly #context?: Promise<string>

  private constructor(partition: string) {
    if (!partition) return
    this.#context = chromium().then(async ({ browser }) => {
      const { browserContextId } = await browser.send('Target.createBrowserContext')
      return browserContextId
    })
    this.#context.catch(() => {})
  }

  static readonly #open = new Map<string, Session>()

  static of(partition = ''): Session {
    const known = Session.#open.get(partition)
    if (known) return known
    const session = new Session(partition)
    Session.#open.set(partition, session)
    app.emit('session-created', session)
    return session
  }

  /** Chromium's name for a session other than the usual one. */
  context = async () => this.#context

  // Chromium asks nobody while a page runs; it is told beforehand what the check allows.
  setPermissionRequestHandler(): void {}
  setPermissionCheckHandler = (check: Check | null) => void (this.#check = check ?? (() => true))

  // Each listener takes the place of the one before.
  webRequest = { onHeadersReceived: (_filter: object, listener: ReplyListener) => watchPictures(listener) }

  /** Lets a page, and with it its frames, have what the host would allow it, before it loads. */
  async preparePage(contents: unknown, address: string): Promise<void> {
    const { origin } = new URL(address)
    if (!origin.startsWith('http')) return
    const asker = { requestingUrl: fromLoopback(address), isMainFrame: true }
    if (asker.requestingUrl !== address) this.#client = contents
    const permissions = Object.entries(PERMISSIONS).flatMap(([permission, names]) =>
      this.#check(contents, permission, origin, asker) ? [...names] : [],
    )
    const { browser } = await chromium()
    const browserContextId = await this.#context
    await browser.send('Browser.grantPermissions', { origin, permissions, browserContextId })
  }

  frameMay(permission: string, address: string): boolean {
    const asker = { requestingUrl: fromLoopback(address), isMainFrame: false }
    return this.#check(this.#client, permission, new URL(address).origin, asker)
  }
}

syncAnswers.set(GADGET_SCRIPT, () => `(${askBeforeCopying})('${FRAME_QUESTION}')`)
syncAnswers.set(FRAME_QUESTION, (question) =>
  Session.of().frameMay(...(JSON.parse(question) as [string, string])) ? 'yes' : '',
)
