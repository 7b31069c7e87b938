import { onScopeDispose } from 'vue'
import { host } from '@/core/host'
import { useTimers } from '@/core/page/lifetime'
import { getClipboardContents } from '@/core/utils/clipboard'

/** The system needs a moment to hand the picture over. */
const CLIPBOARD_DELAY = 300

/** Takes pictures of the screen through the host; `use` gets each, with what its start was called with. */
export function useCapture<T>(use: (picture: File, purpose: T) => void) {
  const { after } = useTimers()
  let purpose: T

  function forget() {
    host.off('EVENT_FINISH_SCREEN_CAPTURE', finish)
    host.off('EVENT_CLOSE_SCREEN_CAPTURE', forget)
  }
  function finish() {
    forget()
    host.send('EVENT_RESTORE_APP')
    after(CLIPBOARD_DELAY, async () => {
      const contents = await getClipboardContents()
      if (contents?.type === 'image') use(contents.data, purpose)
    })
  }
  onScopeDispose(forget)

  /** With Alt held the window gets out of the way first. */
  return ({ altKey }: MouseEvent, wanted: T) => {
    forget()
    purpose = wanted
    host.on('EVENT_FINISH_SCREEN_CAPTURE', finish)
    host.on('EVENT_CLOSE_SCREEN_CAPTURE', forget)
    host.send(altKey ? 'EVENT_MINIMIZE_APP_START_SCREEN_CAPTURE' : 'EVENT_START_SCREEN_CAPTURE')
  }
}
