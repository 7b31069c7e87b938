import { once } from 'node:events'
import { app } from './app'
import type { ControlAnswer, ControlCall } from './channel'
import type { WebContents } from './contents'
import { shellEvent } from './events'
import { ipcMain } from './ipc'
import { dialogAnswers, dialogsShown, opened, shortcuts, Tray } from './system'
import { BrowserWindow } from './window'

/** The size of the main window in a new profile. */
const FIRST_SIZE = { width: 1300, height: 800 }

const mainWindow = () => BrowserWindow.getAllWindows()[0]

/** The interface says when it has mounted; two frames later the screen shows it. */
async function nextPainted(): Promise<void> {
  await once(ipcMain, 'EVENT_UI_APP_MOUNTED')
  await mainWindow().webContents.run(
    () => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))),
  )
}
const painted = nextPainted()

let isHookOn = false
ipcMain.on('EVENT_SWITCH_IO_HOOK', (_event, on: boolean) => (isHookOn = on))
/** Only Windows tells the host of all its keys. Elsewhere those of the window stand for them. */
ipcMain.on('stand-in-key', ({ sender }: { sender: WebContents }, channel: string, key: object) => {
  if (isHookOn && process.platform !== 'win32') sender.send(channel, key)
})

/** What a test can do to a running client, and ask of it, beside using its page. */
const controls = {
  /** Settles when the main window has painted its first screen. */
  painted: () => painted,
  clickTray: () => void Tray.current?.emit('click'),
  clickTrayItem(label: string): void {
    const item = Tray.current?.menu?.items.find((candidate) => candidate.label === label)
    if (!item) throw new Error(`The tray menu has no item ${label}`)
    ;(item.click as () => void)()
  },
  /** As if the user had ended the program; not every system has a tray for that. */
  quit: () => app.quit(),
  /** As if the user had started the program once more, with these arguments. */
  startOnceMore: (...args: string[]) =>
    void app.emit('second-instance', shellEvent(), [...process.argv.slice(0, 2), ...args]),
  hasShortcut: (accelerator: string) => shortcuts.has(accelerator),
  pressShortcut: (accelerator: string) => shortcuts.get(accelerator)?.(),
  /** As if the global input hook had heard a key or a mouse button. */
  hear: (channel: 'EVENT_KEY_DOWN' | 'EVENT_KEY_UP', event: { rawcode: number }) =>
    mainWindow().webContents.send(channel, event),
  answerDialog: (answer: number | string) => void dialogAnswers.push(answer),
  dialogs: () => dialogsShown,
  /** Addresses, files and folders that the client opened outside itself. */
  opened: () => opened,
  pageErrors: () => mainWindow().webContents.errors,
  crashPage: async () => {
    const { session } = await mainWindow().webContents.page
    // A page that has crashed answers nothing.
    session.send('Page.crash').catch(() => {})
  },
  /** As if the user had dragged the window's edge. */
  resize: async (width: number, height: number) => {
    mainWindow().setSize(width, height)
    mainWindow().emit('resized')
    await mainWindow().settled()
  },
  /** Leaves the page and forgets what has been done here, so that other tests can use this client. */
  clear: async () => {
    const window = mainWindow()
    await window.webContents.clear()
    window.restore()
    window.show()
    window.setSize(FIRST_SIZE.width, FIRST_SIZE.height)
    window.flashFrame(false)
    await window.settled()
    for (const list of [dialogAnswers, dialogsShown, ...Object.values(opened)]) list.length = 0
  },
  /** Opens the page of a cleared client as in a new profile, and settles when it has painted. */
  openAnew: async (storage: Record<string, string>) => {
    const { webContents } = mainWindow()
    webContents.errors.length = 0
    await Promise.all([nextPainted(), webContents.openAnew(storage)])
  },
  /** As if the user had turned to another program. */
  leave: () => mainWindow().blur(),
  window: () => {
    const window = mainWindow()
    return {
      ...window.getBounds(),
      visible: window.isVisible(),
      minimized: window.isMinimized(),
      maximized: window.isMaximized(),
      focused: window.isFocused(),
      flashing: window.isFlashing,
    }
  },
}

export type Controls = typeof controls

async function answer({ id, name, values }: ControlCall): Promise<ControlAnswer> {
  try {
    const control = controls[name as keyof Controls] as (...values: unknown[]) => unknown
    return { id, value: await control(...values) }
  } catch (error) {
    return { id, error: String(error) }
  }
}

// A client that another program started hears it over the channel between them, and ends with it.
if (process.send) {
  process.on('message', async (call: ControlCall) => process.send?.(await answer(call)))
  process.on('disconnect', () => app.exit())
}
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) process.on(signal, () => app.exit())
