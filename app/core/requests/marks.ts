import { isUnanswered, untilAnswered } from './outcome'
import { useRequest } from '.'

/**
 * Reads the mark's state from the service after a lost answer. Where a state is an object, this gives `wanted` itself
 * when the service has an equal one, as states are compared by identity.
 */
type Read<T> = (wanted: T) => Promise<T>

/** A call that sets the mark to a state, or one that only turns it round. */
type Sending<T> =
  | { send: (state: T) => Promise<unknown>; flip?: undefined; read?: Read<T> }
  | {
      /** Hears what the flip is meant to bring. */
      flip: (wanted: T) => Promise<unknown>
      /** Needed here, as a flip that is sent again would undo the first one. */
      read: Read<T>
    }

type Change<T> = Sending<T> & {
  from: T
  to: T
  /** Puts a state on the screen: the new one at once, the accepted one again after a refusal. */
  show: (state: T) => void
}

/**
 * For likes, follows, counts and other marks that change at a tap. Each shows its new state at once; one request at a
 * time is under way for a mark, and the next one sends what it has become meanwhile. When the service refuses or can't
 * be reached, the mark goes back and the user is told. A state that is an object is sent even when it equals the last
 * one.
 */
export function useMarks<T>() {
  const running = new Map<number | string, { accepted: T; wanted: T }>()

  return async function change(mark: number | string, { from, to, show, ...call }: Change<T>): Promise<void> {
    show(to)
    const earlier = running.get(mark)
    if (earlier) {
      earlier.wanted = to
      return
    }
    const state = { accepted: from, wanted: to }
    running.set(mark, state)
    const { run } = useRequest()
    let isKnown = true

    /** Rejects unless the service has the state now, whether or not it has said so. */
    async function post(wanted: T) {
      try {
        await (call.flip ? call.flip(wanted) : call.send(wanted))
      } catch (error) {
        if (!call.read || !isUnanswered(error)) throw error
        isKnown = false
        state.accepted = await call.read(wanted).catch(() => {
          throw error
        })
        isKnown = true
        if (state.accepted !== wanted) throw error
      }
    }
    try {
      while (state.accepted !== state.wanted) {
        const sent = state.wanted
        if (await run(() => post(sent))) {
          state.accepted = sent
          continue
        }
        show(state.accepted)
        const { read } = call
        if (isKnown || !read) return
        // A press meanwhile waits: until the state is known, nobody knows what another flip would do.
        state.wanted = state.accepted
        const before = state.accepted
        state.accepted = await untilAnswered(() => read(sent)).catch(() => before)
        isKnown = true
        if (state.wanted === before) show((state.wanted = state.accepted))
      }
    } finally {
      running.delete(mark)
    }
  }
}
