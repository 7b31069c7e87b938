import type { Page } from './browser'
import type { Session } from './cdp'
import { headless } from './profile'

interface Size {
  width: number
  height: number
}

/**
 * Steers the Chromium window around a page, one step after the other. Without a screen only the size of the page
 * tells that there is a window.
 */
export class ChromiumWindow {
  #steps: Promise<unknown> = Promise.resolve()

  constructor(private readonly page: Promise<Page>) {}

  /** A window that has closed meanwhile takes no more steps. */
  #step(work: (session: Session) => Promise<unknown>): void {
    this.#steps = this.#steps.then(async () => work((await this.page).session)).catch(() => {})
  }

  #change(bounds: Partial<Size> & { windowState?: 'normal' | 'minimized' | 'maximized' }): void {
    this.#step(async (session) => {
      const { windowId } = await session.send('Browser.getWindowForTarget')
      await session.send('Browser.setWindowBounds', { windowId, bounds })
    })
  }

  /** Settles when every step that was asked for has been taken. */
  settled = () => this.#steps

  resize({ width, height }: Size): void {
    if (!headless) return this.#change({ width, height })
    const metrics = { width, height, deviceScaleFactor: 1, mobile: false }
    this.#step((session) => session.send('Emulation.setDeviceMetricsOverride', metrics))
  }

  reshape(windowState: 'normal' | 'minimized' | 'maximized'): void {
    if (!headless) this.#change({ windowState })
  }

  bringToFront(): void {
    if (!headless) this.#step((session) => session.send('Page.bringToFront'))
  }
}
