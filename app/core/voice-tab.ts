import { onWatcherCleanup, watch } from 'vue'
import { store } from './store'

const PLACE = 'kivo-voice'

/** Keeps the user's place in a voice channel for this tab of the browser, while it is in one. */
export function useVoicePlace(): void {
  watch(
    () => Boolean(store.state.voice.voiceState),
    (isTalking) => {
      if (!isTalking) return
      let leave = () => {}
      const left = new Promise<void>((done) => (leave = done))
      onWatcherCleanup(() => leave())
      void navigator.locks.request(PLACE, () => left)
    },
  )
}

/** Whether another tab is in a voice channel, so that a new one doesn't take the user out of there. */
export async function isTalkingElsewhere(): Promise<boolean> {
  const { held = [] } = await navigator.locks.query()
  return held.some(({ name }) => name === PLACE)
}
