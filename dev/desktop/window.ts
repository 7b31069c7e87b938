import { EventEmitter } from 'node:events'
import { app, openWindows } from './app'
import { ChromiumWindow } from './chromium-window'
import { WebContents, type WebPreferences } from './contents'
import { shellEvent } from './events'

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
export const screen = { getPrimaryDisplay: () => ({ workArea: SCREEN }) }
let lastId = 0

/** Which window has the keyboard. */
const focus: { window?: BrowserWindow } = {}

/**
 * A window of the shell. Its state is kept here, as the host asks for it without waiting; the Chromium window
 * follows.
 */
export class BrowserWindow extends EventEmitter {
  static getAllWindows = () => [...openWindows] as BrowserWindow[]

  readonly id = ++lastId
  readonly webContents: WebContents
  /** What the taskbar button would show. */
  isFlashing = false
  readonly #frame: ChromiumWindow
  #bounds: Bounds
  #shape: Shape = 'normal'
  #visible = false
  #destroyed = false

  constructor(private readonly options: WindowOptions = {}) {
    super()
    const { x = 0, y = 0, width = 800, height = 600 } = options
    this.#bounds = this.#atLeastMinimum({ x, y, width, height })
    this.webContents = new WebContents(options.webPreferences)
    this.webContents.once('first-paint', () => this.emit('ready-to-show'))
    this.webContents.once('destroyed', () => this.destroy())
    this.webContents.on('window-changed', this.#noteUser)
    this.#frame = new ChromiumWindow(this.webContents.page)
    this.#frame.resize(this.#bounds)
    openWindows.add(this)
    app.emit('web-contents-created', shellEvent(), this.webContents)
    app.emit('browser-window-created', shellEvent(), this)
    if (options.show === false) {
      this.#frame.reshape('minimized')
      this.webContents.markVisibility(true)
    } else this.show()
  }

  /** What a person does to the window on the screen. */
  #noteUser = (hasFocus: boolean, width: number, height: number) => {
    if (hasFocus) this.#takeFocus()
    else this.blur()
    const isResized = width !== this.#bounds.width || height !== this.#bounds.height
    if (!isResized || !this.#visible || this.#shape !== 'normal') return
    this.#bounds = { ...this.#bounds, width, height }
    this.emit('resized')
  }

  #atLeastMinimum(bounds: Bounds): Bounds {
    const { minWidth = 0, minHeight = 0 } = this.options
    return { ...bounds, width: Math.max(bounds.width, minWidth), height: Math.max(bounds.height, minHeight) }
  }

  #reshape(shape: Shape, event: string): void {
    if (this.#shape === shape) return
    this.#shape = shape
    this.#frame.reshape(shape)
    this.#frame.resize(this.getBounds())
    this.webContents.markVisibility(shape === 'minimized')
    this.emit(event)
  }

  #takeFocus(): void {
    if (focus.window === this) return
    focus.window?.blur()
    focus.window = this
    this.emit('focus')
  }

  async loadURL(address: string): Promise<void> {
    await this.webContents.loadURL(address)
  }

  getBounds(): Bounds {
    return { ...(this.#shape === 'maximized' ? SCREEN : this.#bounds) }
  }

  getContentBounds = () => this.getBounds()

  setSize(width: number, height: number): void {
    this.#bounds = this.#atLeastMinimum({ ...this.#bounds, width, height })
    this.#frame.resize(this.#bounds)
    this.emit('resize')
  }

  show(): void {
    if (!this.#visible) {
      this.#visible = true
      this.#frame.reshape(this.#shape)
      this.webContents.markVisibility(false)
      this.emit('show')
    }
    this.focus()
  }

  hide(): void {
    if (!this.#visible) return
    this.#visible = false
    this.#frame.reshape('minimized')
    this.webContents.markVisibility(true)
    this.blur()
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
    if (!this.#visible || this.#shape === 'minimized') return
    this.#frame.bringToFront()
    this.#takeFocus()
  }

  blur(): void {
    if (focus.window !== this) return
    focus.window = undefined
    this.emit('blur')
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
    this.webContents.close().catch(() => {})
    this.emit('closed')
    if (openWindows.size === 0) app.lastWindowClosed()
  }

  /** Settles when the page has the size that was last asked for. */
  settled = () => this.#frame.settled()
  isVisible = () => this.#visible
  isMinimized = () => this.#shape === 'minimized'
  isMaximized = () => this.#shape === 'maximized'
  isFocused = () => focus.window === this
  isDestroyed = () => this.#destroyed
  flashFrame = (flash: boolean) => void (this.isFlashing = flash)

  setEnabled(): void {}
  removeMenu(): void {}
  hookWindowMessage(): void {}
}
