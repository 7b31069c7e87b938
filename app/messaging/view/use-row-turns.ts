import { onScopeDispose, ref, watch } from 'vue'
import type { MessageList } from './message-list'

/** More rows in one frame would be felt as a pause. */
export const ROWS_A_FRAME = 10

/**
 * Draws the rows of messages that pour in a few in each frame, the newest first: the list has let go of most others
 * before anybody could have seen them.
 */
export function useRowTurns({ messages }: Pick<MessageList, 'messages'>) {
  const arrivals = ref(0)
  /** Some rows are still to be drawn. */
  const isWaiting = ref(false)
  let frame = 0

  function draw() {
    cancelAnimationFrame(frame)
    const waiting = messages.value.filter((message) => message.isWaiting)
    for (const message of waiting.slice(-ROWS_A_FRAME)) message.isWaiting = false
    isWaiting.value = waiting.length > ROWS_A_FRAME
    if (isWaiting.value) frame = requestAnimationFrame(draw)
  }
  watch(arrivals, draw)
  onScopeDispose(() => cancelAnimationFrame(frame))

  return { isWaiting, drawSoon: () => void arrivals.value++ }
}
