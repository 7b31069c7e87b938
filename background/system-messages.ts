import { app, clipboard, ipcMain, nativeImage } from 'electron'
import { describeCrashes } from './logs/crash-reports'
import { hostState } from './host-state'
import { startInputHook, stopInputHook } from './system/input-hook'
import { log, packLogs } from './logs'
import { hardwareInfo, totalMemory, type HardwareAnswer } from './system/machine-figures'
import { bringToFront } from './window/main-window'
import { handle, isFromMainPage, push } from './messages'
import { native, nativeAnswer } from './system/native-library'
import { openOutside } from './outside'
import { handleOverlayRequest, startOverlay } from './window/overlay'
import { gameMonitor } from './games'
import { paths } from './paths'
import { startAgain, startElevated } from './restart'
import { pendingEvents } from './settings/storage'

function handleWindowMessages(): void {
  // The one message that the page waits for: a refused sender needs an answer too.
  ipcMain.on('window-event', (event, action: string) => {
    const window = isFromMainPage(event) ? hostState.window : undefined
    event.returnValue = window?.isMaximized() ?? false
    if (action === 'window-minimize') window?.minimize()
    if (action === 'window-close') window?.close()
    if (action === 'window-maximize') {
      if (window?.isMaximized()) window.unmaximize()
      else window?.maximize()
    }
  })
  handle('request-application-menu', () => undefined)
  handle('EVENT_NEW_MESSAGE', () => {
    if (!hostState.window?.isFocused()) hostState.window?.flashFrame(true)
  })
  handle('EVENT_FOCUS', bringToFront)
  handle('EVENT_RESTORE_APP', bringToFront)
  handle('EVENT_START_SCREEN_CAPTURE', () => native.callScreenCapture())
  handle('EVENT_MINIMIZE_APP_START_SCREEN_CAPTURE', () => {
    hostState.window?.minimize()
    setTimeout(() => native.callScreenCapture(), 200)
  })
}

function handleQuitMessages(): void {
  handle('EVENT_QUIT_APP', () => app.quit())
  handle('EVENT_RESTART_APP', (options) => {
    if (!options?.needAdmin) startAgain()
    else if (!startElevated()) return
    app.quit()
  })
}

function reportHardware(): void {
  native.getHardwareInfo((text) => {
    const answer = nativeAnswer<HardwareAnswer>(text)
    const info = hardwareInfo(answer)
    hostState.totalMemory = totalMemory(answer)
    push('EVENT_HARDWARE_INFO', info)
    startOverlay({ autoStart: true })
    describeCrashes({ cpu: info.cpu, memory: info.memory, display: info.display })
  })
}

function handleQuestions(): void {
  handle('EVENT_APP_GET_PATH_LIST', (names) => {
    const list = names.map((name) => app.getPath(name as Parameters<typeof app.getPath>[0]))
    push('EVENT_APP_GET_PATH_LIST', list)
  })
  handle('EVENT_GET_SYSTEM_INFO', (question) => {
    if (question === 'appDataPath') push('EVENT_GET_SYSTEM_INFO', paths.data)
    if (question === 'isAdmin') {
      push('EVENT_GET_SYSTEM_INFO', { action: 'isAdmin', isAdmin: native.isAdmin() === 0 })
    }
    if (question === 'hardwareInfo') reportHardware()
  })
  handle('EVENT_UPLOAD_ERROR_LOG', () => {
    try {
      push('EVENT_UPLOAD_ERROR_LOG', { data: packLogs(paths.settings, paths.logs) })
    } catch (error) {
      log.error('pack logs fail', error)
      push('EVENT_UPLOAD_ERROR_LOG', { error: String(error) })
    }
  })
  handle('EVENT_CLEAR_UPGRADE_LOGS', () => pendingEvents.clear())
}

/** The messages about the window, the process and the machine. */
export function handleSystemMessages(): void {
  handleWindowMessages()
  handleQuitMessages()
  handleQuestions()
  handle('EVENT_SWITCH_IO_HOOK', (on) => {
    if (on) startInputHook(push)
    else stopInputHook()
  })
  handle('EVENT_USER_LOGIN', (uid) => {
    hostState.isSignedIn = Boolean(uid)
    if (!uid) {
      native.stopAloneWindow()
      return
    }
    hostState.uid = uid
    startOverlay({ autoStart: true })
    describeCrashes({ uid: String(uid) })
  })
  handle('EVENT_GAME_MONITOR', gameMonitor.answer)
  handle('EVENT_GAME_OVERLAY', handleOverlayRequest)
  handle('EVENT_COPY_IMAGE', (dataUrl) => clipboard.writeImage(nativeImage.createFromDataURL(dataUrl)))
  handle('EVENT_OPEN_EXTERNAL', openOutside)
}
