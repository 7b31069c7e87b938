import { ref, watch } from 'vue'
import { useTimers } from '@/core/page/lifetime'
import { store } from '@/core/store'

/** How long the list leaves room for the voice panel, which grows or shrinks when the user's voice state changes. */
const FRAME_TIME = 500

/** Whether the list leaves that room now. */
export function useVoiceFrame() {
  const { after } = useTimers()
  const isShown = ref(false)
  let keep = () => {}
  watch(
    () => store.state.voice.voiceState,
    () => {
      keep()
      isShown.value = true
      keep = after(FRAME_TIME, () => (isShown.value = false))
    },
  )
  return isShown
}
