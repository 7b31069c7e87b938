import { useRequest } from './requests'

interface Change<T> {
  from: T
  to: T
  /** Puts a state on the screen: the new one at once, the accepted one again after a refusal. */
  show: (state: T) => void
  send: (state: T) => Promise<unknown>
}

/**
 * For likes, follows, counts and other marks that change at a tap. Each shows its new state at once; one request at a
 * time is under way for a mark, and the next one sends what it has become meanwhile. When the service refuses or can't
 * be reached, the mark goes back and the user is told. A state that is an object is sent even when it equals the last
 * one.
 */
export function useMarks<T>() {
  const running = new Map<number | string, { accepted: T; wanted: T }>()

  return async function change(mark: number | string, { from, to, show, send }: Change<T>): Promise<void> {
    show(to)
    const earlier = running.get(mark)
    if (earlier) {
      earlier.wanted = to
      return
    }
    const state = { accepted: from, wanted: to }
    running.set(mark, state)
    const { run } = useRequest()
    try {
      while (state.accepted !== state.wanted) {
        const sent = state.wanted
        if (!(await run(() => send(sent)))) {
          show(state.accepted)
          return
        }
        state.accepted = sent
      }
    } finally {
      running.delete(mark)
    }
  }
}
