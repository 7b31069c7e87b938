import { EventEmitter } from 'node:events'
import type { CDPSession, Page } from 'playwright-core'
import { app, openWindows } from './app'
import { WebContents, type WebPreferences } from './contents'
import { shellEvent } from './events'
import { headless } from './profile'

interface Bounds {
  x: number
  y: number
  width: number
  height: number
}

interface WindowOptions extends Partial<Bounds> {
  minWidth?: number
  minHeight?: number
  title?: string
  show?: boolean
  webPreferences?: WebPreferences
}

type Shape = 'normal' | 'minimized' | 'maximized'

const SCREEN: Bounds = { x: 0, y: 0, width: 1920, height: 1040 }
let lastId = 0
/** Which window has the keyboard. */
const focus: { window?: BrowserWindow } = {}

/**
 * A window of the shell. Its state is kept here, as the host asks for it without waiting; the Chromium window
 * follows. Without a screen only the size of the page tells that there is a window.
 */
export class BrowserWindow extends EventEmitter {
  static getAllWindows = () => [...openWindows] as BrowserWindow[]
  static getFocusedWindow = () => focus.window ?? null
  static fromWebContents = (contents: object) =>
    BrowserWindow.getAllWindows().find((window) => window.webContents === contents) ?? null

  readonly id = ++lastId
  readonly webContents: WebContents
  /** What the taskbar button would show. */
  isFlashing = false
  #bounds: Bounds
  #shape: Shape = 'normal'
  #visible = false
  #destroyed = false
  #enabled = true
  #following: Promise<void> = Promise.resolve()

  constructor(private readonly options: WindowOptions = {}) {
    super()
    const { x = 0, y = 0, width = 800, height = 600 } = options
    this.#bounds = this.#atLeastMinimum({ x, y, width, height })
    this.webContents = new WebContents(options.webPreferences)
    this.webContents.once('first-paint', () => this.emit('ready-to-show'))
    this.webContents.once('destroyed', () => this.destroy())
    openWindows.add(this)
    app.emit('web-contents-created', shellEvent(), this.webContents)
    app.emit('browser-window-created', shellEvent(), this)
    if (options.show === false) this.#follow()
    else this.show()
  }

  #atLeastMinimum(bounds: Bounds): Bounds {
    const { minWidth = 0, minHeight = 0 } = this.options
    return { ...bounds, width: Math.max(bounds.width, minWidth), height: Math.max(bounds.height, minHeight) }
  }

  /** Brings the Chromium window to the state that is wanted by then; steps never overtake each other. */
  #follow(): void {
    const step = async () => {
      const page = await this.webContents.page
      if (this.#destroyed || this.webContents.isCrashed()) return
      if (headless) await page.setViewportSize(this.getBounds())
      else await this.#moveChromiumWindow(page)
    }
    this.#following = this.#following.then(step).catch(() => {})
  }

  /** Settles when the Chromium window is in the state that was last asked for. */
  settled = () => this.#following

  async #moveChromiumWindow(page: Page): Promise<void> {
    const cdp: CDPSession = await page.context().newCDPSession(page)
    const { windowId } = await cdp.send('Browser.getWindowForTarget')
    const windowState = this.#visible ? this.#shape : 'minimized'
    await cdp.send('Browser.setWindowBounds', { windowId, bounds: { windowState } })
    if (windowState === 'normal') {
      const { x: left, y: top, width, height } = this.#bounds
      await cdp.send('Browser.setWindowBounds', { windowId, bounds: { left, top, width, height } })
    }
    if (focus.window === this) await page.bringToFront()
    await cdp.detach()
  }

  #reshape(shape: Shape, event: string): void {
    if (this.#shape === shape) return
    this.#shape = shape
    this.#follow()
    this.emit(event)
  }

  async loadURL(address: string): Promise<void> {
    await this.webContents.loadURL(address)
  }

  getBounds(): Bounds {
    return { ...(this.#shape === 'maximized' ? SCREEN : this.#bounds) }
  }

  getContentBounds = () => this.getBounds()
  getSize = () => [this.getBounds().width, this.getBounds().height]

  setBounds(bounds: Partial<Bounds>): void {
    this.#bounds = this.#atLeastMinimum({ ...this.#bounds, ...bounds })
    this.#follow()
    this.emit('resize')
  }

  setSize(width: number, height: number): void {
    this.setBounds({ width, height })
  }

  show(): void {
    if (!this.#visible) {
      this.#visible = true
      this.#follow()
      this.emit('show')
    }
    this.focus()
  }

  hide(): void {
    if (!this.#visible) return
    this.#visible = false
    this.blur()
    this.#follow()
    this.emit('hide')
  }

  minimize(): void {
    this.#reshape('minimized', 'minimize')
    this.blur()
  }

  maximize(): void {
    this.#reshape('maximized', 'maximize')
  }

  unmaximize(): void {
    if (this.#shape === 'maximized') this.#reshape('normal', 'unmaximize')
  }

  restore(): void {
    if (this.#shape === 'minimized') this.#reshape('normal', 'restore')
    else this.unmaximize()
  }

  focus(): void {
    if (focus.window === this || !this.#visible || this.#shape === 'minimized') return
    focus.window?.blur()
    focus.window = this
    this.#follow()
    this.emit('focus')
    app.emit('browser-window-focus', shellEvent(), this)
  }

  blur(): void {
    if (focus.window !== this) return
    focus.window = undefined
    this.emit('blur')
    app.emit('browser-window-blur', shellEvent(), this)
  }

  /** Asks first: a hearer of `close` may keep the window. */
  close(): void {
    const event = shellEvent()
    if (!this.#destroyed) this.emit('close', event)
    if (!event.defaultPrevented) this.destroy()
  }

  destroy(): void {
    if (this.#destroyed) return
    this.#destroyed = true
    this.blur()
    openWindows.delete(this)
    this.webContents.close()
    this.emit('closed')
    if (openWindows.size === 0) app.lastWindowClosed()
  }

  isVisible = () => this.#visible
  isMinimized = () => this.#shape === 'minimized'
  isMaximized = () => this.#shape === 'maximized'
  isFocused = () => focus.window === this
  isDestroyed = () => this.#destroyed
  isEnabled = () => this.#enabled
  setEnabled = (enabled: boolean) => void (this.#enabled = enabled)
  flashFrame = (flash: boolean) => void (this.isFlashing = flash)
  getTitle = () => this.options.title ?? ''

  removeMenu(): void {}
  setMenu(): void {}
  hookWindowMessage(): void {}
}
