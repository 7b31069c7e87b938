import { sessionUid } from '@/core/storage'
import { store } from '@/core/store'

/**
 * The live items of an island that was seen before are followed again within this time, if there is a broker. Only then
 * the service is asked what has changed: a change between its answer and the first item would be missing.
 */
const TOPIC_PATIENCE_MS = 2000

/** For how long an island waits for its live items. Where the user talks they never stopped, and a guest gets none. */
export function topicPatience(islandId: number): number {
  const { voiceState, islandId: ownVoice } = store.state.voice
  const isComing = sessionUid() > 0 && !(voiceState && ownVoice === islandId)
  return isComing ? TOPIC_PATIENCE_MS : 0
}

/** So many islands are remembered. */
const MOST = 20

/** Remembers something of the islands that the user has seen, so that it is there at once the next time. */
export function keptByIsland<T>() {
  const kept = new Map<number, T>()
  let owner = 0

  /** Forgets everything when another user has signed in. */
  function own() {
    const uid = sessionUid()
    if (uid !== owner) kept.clear()
    owner = uid
    return kept
  }

  return {
    get: (islandId: number) => own().get(islandId),
    set(islandId: number, value: T) {
      own().delete(islandId)
      kept.set(islandId, value)
      if (kept.size > MOST) kept.delete(kept.keys().next().value!)
    },
    delete: (islandId: number) => void kept.delete(islandId),
    clear: () => kept.clear(),
  }
}
