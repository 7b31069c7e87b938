import { onScopeDispose } from 'vue'
import { host } from '@/core/host'

/** Starts the system's screen capture; `finished` runs when a picture of it lies on the clipboard. */
export function useScreenCapture(finished: () => void) {
  function forget() {
    host.off('EVENT_FINISH_SCREEN_CAPTURE', finish)
    host.off('EVENT_CLOSE_SCREEN_CAPTURE', forget)
  }
  function finish() {
    forget()
    host.send('EVENT_RESTORE_APP')
    finished()
  }
  onScopeDispose(forget)

  return (hidesWindow: boolean) => {
    forget()
    host.on('EVENT_FINISH_SCREEN_CAPTURE', finish)
    host.on('EVENT_CLOSE_SCREEN_CAPTURE', forget)
    host.send(hidesWindow ? 'EVENT_MINIMIZE_APP_START_SCREEN_CAPTURE' : 'EVENT_START_SCREEN_CAPTURE')
  }
}
