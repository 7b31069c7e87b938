import { OVERLAY_ACTION } from '@contract/host-codes'
import { computed, reactive } from 'vue'
import { host, useHostMessage } from '@/core/host'
import { useTimers } from '@/core/page/lifetime'
import { store } from '@/core/store'

/** The native side counts its troubles from 1. */
const RUNNING = 0
const STOPPED = -1
/** The host answers only while the overlay runs. */
const PATIENCE = 1000
/** How long the overlay takes to start or to stop. */
const SWITCH_TIME = 500

/** The in-game overlay as the host tells of it. */
export function useOverlay() {
  const state = reactive({ appStatus: STOPPED, shortcutKey: 'Alt + 5', shortcutKeyEnabled: 0 })
  const { after } = useTimers()
  let cancel = () => {}

  function check() {
    host.send('EVENT_GAME_OVERLAY', { action: OVERLAY_ACTION.check })
    cancel()
    cancel = after(PATIENCE, () => (state.appStatus = STOPPED))
  }
  useHostMessage('EVENT_GAME_OVERLAY', (notice) => {
    if (notice.action !== OVERLAY_ACTION.check) return
    cancel()
    const { appStatus, shortcutKey, shortcutKeyEnabled } = JSON.parse(notice.value || '{}') as Partial<
      typeof state
    >
    state.appStatus = Math.trunc(Number(appStatus)) || RUNNING
    if (shortcutKey) state.shortcutKey = shortcutKey
    state.shortcutKeyEnabled = Math.trunc(Number(shortcutKeyEnabled)) || 0
  })
  check()

  function handleSwitchOverlay(on: boolean) {
    const { uid } = store.state.user.user
    host.send('EVENT_GAME_OVERLAY', { action: on ? OVERLAY_ACTION.start : OVERLAY_ACTION.stop, uid })
    state.appStatus = on ? RUNNING : STOPPED
    cancel()
    cancel = after(SWITCH_TIME, check)
  }
  return { state, isRunning: computed(() => state.appStatus === RUNNING), handleSwitchOverlay }
}
