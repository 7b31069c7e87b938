import { effectScope, onScopeDispose, shallowRef, watch, type Ref } from 'vue'
import { useBus } from '../bus'
import { store } from '../store'

export type Owner = 'user' | 'island'

/**
 * Runs `end` once what is on show has lost its owner: the user has signed out, another one has signed in, or, for what
 * belongs to the open island as well, another island is open. A session that has only run out ends nothing, as its user
 * may sign in again. Gives a function that stops the watch.
 */
export function endWithOwner(end: () => void, owner: Owner = 'user'): () => void {
  const { user, island } = store.state
  const scope = effectScope(true)
  const leave = () => {
    scope.stop()
    end()
  }
  scope.run(() => {
    // What was opened before the sign-in belongs to whoever signs in.
    let { uid } = user.user
    watch(
      () => user.user.uid,
      (now) => {
        if (!uid) uid = now
        else if (now && now !== uid) leave()
      },
    )
    useBus('SIGN_OUT', leave)
    if (owner === 'user' || !island.island.id) return
    watch(() => island.island.id, leave)
  })
  return () => scope.stop()
}

/** Lets a window close with its owner. */
export const useOwner = (close: () => void, owner?: Owner) => onScopeDispose(endWithOwner(close, owner))

/**
 * What the open island lets its user do, for a window that stands through a sign-out: while nobody is signed in, and
 * until the island has been read for whoever signs in, the last known rights stay.
 */
export function useKeptRights<T>(read: () => T): Readonly<Ref<T>> {
  const { island, user } = store.state
  const kept = shallowRef(read())
  let isKnown = user.user.uid > 0
  const sync = { flush: 'sync' } as const
  watch(
    () => user.user.uid,
    () => (isKnown = false),
    sync,
  )
  // Each read of the island puts a new record into the store.
  watch(
    () => island.island,
    () => (isKnown = user.user.uid > 0),
    sync,
  )
  watch([read, () => island.island] as const, ([now]) => {
    if (isKnown) kept.value = now
  })
  return kept
}
