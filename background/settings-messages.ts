import { app, dialog } from 'electron'
import { setPageListens } from './app-links'
import { hostState } from './host-state'
import { log } from './logs'
import { handle, push } from './messages'
import { paths } from './paths'
import { memoryRegistry, windowsRegistry } from './registry'
import { checkAutoStart, checkKivoliveProtocal, setAutoStart } from './registry-entries'
import { registerShortcuts } from './shortcuts'
import { pendingEvents, readInitData, writeInitData } from './storage'

// A development build must not enter itself into the machine's registry.
const registry = process.platform === 'win32' && app.isPackaged ? windowsRegistry() : memoryRegistry()

async function switchAutoStart(on: boolean, hidden: boolean): Promise<void> {
  if (!on) app.setLoginItemSettings({ openAtLogin: false, path: paths.executable, args: [] })
  await setAutoStart(registry, paths.executable, on, hidden)
}

function sendUpgradeLogs(): void {
  const events = pendingEvents.list()
  if (events.length) push('EVENT_REPORT_UPGRADE_LOGS', events)
}

export const registerLinkScheme = (): Promise<void> => checkKivoliveProtocal(registry, paths.executable)

async function firstMount(): Promise<void> {
  setTimeout(sendUpgradeLogs, 10_000)
  if (readInitData().openGameMonitor === undefined) writeInitData('openGameMonitor', true)
  const { appAutoStart, startInTray } = await checkAutoStart(registry, paths.executable)
  writeInitData('appAutoStart', appAutoStart)
  writeInitData('startInTray', startInTray)
}

/** The messages that change the desktop settings. */
export function handleSettingsMessages(): void {
  let isFirstMount = true
  handle('EVENT_UI_APP_MOUNTED', async () => {
    log.info('EVENT_UI_APP_MOUNTED')
    setPageListens(true)
    push('EVENT_UPDATE_USER_INIT_DATA', readInitData())
    registerShortcuts()
    if (isFirstMount) {
      isFirstMount = false
      await firstMount()
    }
  })

  handle('EVENT_UPDATE_USER_INIT_DATA', ({ key, value }) => {
    writeInitData(key, value)
    if (key !== 'openDevTools') return
    if (value) hostState.window?.webContents.openDevTools()
    else hostState.window?.webContents.closeDevTools()
  })
  handle('EVENT_REGISTER_SHORTCUT', (settings) => {
    for (const [key, value] of Object.entries(settings)) writeInitData(key, value)
    registerShortcuts()
  })

  handle('EVENT_OPEN_AUTO_START', async () => {
    writeInitData('appAutoStart', true)
    await switchAutoStart(true, readInitData().startInTray === true)
  })
  handle('EVENT_CLOSE_AUTO_START', async () => {
    writeInitData('appAutoStart', false)
    await switchAutoStart(false, false)
  })
  handle('EVENT_SWITCH_START_IN_TRAY', async () => {
    const startInTray = !readInitData().startInTray
    writeInitData('startInTray', startInTray)
    await switchAutoStart(true, startInTray)
  })
  handle('EVENT_SWITCH_EXIST_ON_CLOSE', () => {
    hostState.existOnClose = !hostState.existOnClose
    writeInitData('existOnClose', hostState.existOnClose)
  })
  handle('EVENT_SWITCH_HARDWARE_ACCELERATION', () => {
    writeInitData('hardwareAcceleration', !readInitData().hardwareAcceleration)
  })
  handle('EVENT_CHANGE_DOWNLOAD_FOLDER', async (options) => {
    if (!hostState.window) return
    const { canceled, filePaths } = await dialog.showOpenDialog(hostState.window, {
      ...options,
      properties: ['openDirectory'],
    })
    if (!canceled && filePaths[0]) writeInitData('downloadPath', filePaths[0])
  })
}
