import { app, ipcMain, type IpcMainEvent } from 'electron'
import type { HostToUi, UiToHost } from '@contract/host-messages'
import { isSamePage } from './addresses'
import { hostState } from './host-state'
import { log } from './logs'

/** What the preload script sends for the page beside the UI's own messages. */
interface PreloadMessages {
  EVENT_COPY_IMAGE: string
  EVENT_OPEN_EXTERNAL: string
  EVENT_FILE_CHOSEN: string
}
type Incoming = Omit<UiToHost, 'window-event'> & PreloadMessages

const developmentServer = app.isPackaged ? undefined : process.env.KIVO_DEV_SERVER
export const uiAddress = developmentServer || 'app://./index.html'

/** The client's own page; the others of its site, such as gadget pages, have no say. */
export const isClientPage = (address = '') => isSamePage(address, uiAddress)

/** Only the top page of the main window has a say; frames, other windows and foreign pages have none. */
export function isFromMainPage({ sender, senderFrame }: IpcMainEvent): boolean {
  return (
    sender === hostState.window?.webContents && senderFrame?.parent === null && isClientPage(senderFrame.url)
  )
}

/** Answers a message of the main page. `reply` reaches the page that asked, even when another one follows it. */
export function handle<K extends keyof Incoming>(
  channel: K,
  handler: (payload: Incoming[K], reply: typeof push) => unknown,
): void {
  ipcMain.on(channel, async (event, payload) => {
    if (!isFromMainPage(event)) {
      log.warn('message refused', channel, event.senderFrame?.url)
      return
    }
    const reply: typeof push = (answer, ...value) => {
      if (!event.sender.isDestroyed()) event.sender.send(answer, ...value)
    }
    try {
      await handler(payload as Incoming[K], reply)
    } catch (error) {
      log.error(`${channel} fail`, error)
    }
  })
}

/** Sends a message to the page of the main window. */
export function push<K extends keyof HostToUi>(
  channel: K,
  ...payload: HostToUi[K] extends void ? [] : [HostToUi[K]]
): void {
  if (hostState.window && !hostState.window.isDestroyed()) {
    hostState.window.webContents.send(channel, ...payload)
  }
}
