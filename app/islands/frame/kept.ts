import { store } from '@/core/store'

/** So many islands are remembered. */
const MOST = 20

/** Remembers something of the islands that the user has seen, so that it is there at once the next time. */
export function keptByIsland<T>() {
  const kept = new Map<number, T>()
  let owner = 0

  /** What one user has seen is nothing for the next. */
  function own() {
    const { uid } = store.state.user.user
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
