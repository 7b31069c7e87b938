import { operateInviteSetting } from '@/core/api'
import { GUIDE_TYPE, IS_TEST } from '@/core/constants'
import { passwordLogin } from '@/core/sign-in/password-login'
import { store } from '@/core/store'

const SHOW_LOG = 'STORAGE_SHOW_LOG'
const log = console.log

function openLog() {
  console.log = log
  localStorage.setItem(SHOW_LOG, '1')
}

function closeLog() {
  console.log = () => {}
  localStorage.setItem(SHOW_LOG, '0')
}

/** Every guide card shows again. */
export function resetUserGuide(): string {
  const tips = Object.fromEntries(Object.keys(GUIDE_TYPE).map((key) => [key, { needToShow: true }]))
  void store.dispatch('UPDATE_GUIDE_TIPS', { tips })
  return 'reset complete.'
}

export function inviteOp(islandId: number, op: number): string {
  operateInviteSetting({ islandId, op }).catch(console.error)
  return 'ok'
}

/** What people at the developer tools find on the window as `kivoEvent`. */
export const kivoEvent = { login: passwordLogin, openLog, closeLog, reset: { resetUserGuide, inviteOp } }

declare global {
  interface Window {
    kivoEvent?: typeof kivoEvent
  }
}

/** Log output is for test builds and for those who switched it on. */
export function silenceConsole(): void {
  if (!IS_TEST && !(Number(localStorage.getItem(SHOW_LOG)) > 0)) closeLog()
}
