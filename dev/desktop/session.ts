import { app } from './app'
import { chromium } from './browser'
import { fromLoopback } from './schemes'

type Check = (contents: unknown, permission: string, origin: string, asker: object) => boolean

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

  /** Lets a page, and with it its frames, have what the host would allow it, before it loads. */
  async preparePage(contents: unknown, address: string): Promise<void> {
    const { origin } = new URL(address)
    if (!origin.startsWith('http')) return
    const asker = { requestingUrl: fromLoopback(address), isMainFrame: true }
    const permissions = Object.entries(PERMISSIONS).flatMap(([permission, names]) =>
      this.#check(contents, permission, origin, asker) ? [...names] : [],
    )
    const { browser } = await chromium()
    const browserContextId = await this.#context
    await browser.send('Browser.grantPermissions', { origin, permissions, browserContextId })
  }
}
