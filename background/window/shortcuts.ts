import { globalShortcut } from 'electron'
import { log } from '../logs'
import { push } from '../messages'
import { native } from '../system/native-library'
import { readInitData } from '../settings/storage'

/** Settings and people say "Win", the shell says "Super". */
const acceleratorOf = (keys: string) => keys.replace('Win+', 'Super+')

function register(keys: string): boolean {
  try {
    return globalShortcut.register(acceleratorOf(keys), () => native.callScreenCapture())
  } catch (error) {
    log.error('register shortcut fail', error)
    return false
  }
}

/** Registers the shortcuts of the settings with the system and tells the UI whether they are free. */
export function registerShortcuts(): void {
  globalShortcut.unregisterAll()
  const keys = readInitData().screenCaptureShortcut?.keyStr
  push('EVENT_REGISTER_SHORTCUT', { screenCaptureShortcut: !keys || register(keys) })
}
