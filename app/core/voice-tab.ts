import { onWatcherCleanup, watch } from 'vue'
import { store } from './store'
import { toast } from './utils/feedback'

const PLACE = 'kivo-voice'

/**
 * Keeps the user's place in a voice channel for this tab of the browser, while it is in one. A tab that joins later
 * takes the place over; when both are in the same channel, the service doesn't tell the first one.
 */
export function useVoicePlace(): void {
  watch(
    () => Boolean(store.state.voice.voiceState),
    (isTalking) => {
      if (!isTalking) return
      let leave = () => {}
      const left = new Promise<void>((done) => (leave = done))
      let isHere = true
      onWatcherCleanup(() => {
        isHere = false
        leave()
      })
      navigator.locks
        .request(PLACE, { steal: true }, () => left)
        .catch((error: Error) => {
          // A browser that keeps nothing for the site lets tabs share no place either.
          if (!isHere || error.name === 'SecurityError') return
          toast('已在另一客户端连接语音，连接已断开')
          void store.dispatch('LOCAL_QUIT_VOICE_CHANNEL')
        })
    },
  )
}

/** Whether another tab is in a voice channel, so that a new one doesn't take the user out of there. */
export async function isTalkingElsewhere(): Promise<boolean> {
  const { held = [] } = await navigator.locks.query().catch((): LockManagerSnapshot => ({}))
  return held.some(({ name }) => name === PLACE)
}
