import { computed, onErrorCaptured, ref, watch } from 'vue'
import type { ViewMessage } from './message'

/** What Vue calls errors in event handlers: the message itself can still be shown after them. */
const BY_HAND = /event handler|#runtime-[56]$/

/**
 * Whatever a message does, it costs only its own row: tells whether the message or a part of its row can't be shown.
 */
export function useBoundary(message: () => ViewMessage) {
  const hasFailed = ref(false)
  onErrorCaptured((error, _part, info) => {
    console.error('a part of a message failed', error)
    if (!BY_HAND.test(info)) hasFailed.value = true
    return false
  })
  watch(
    () => message().content,
    () => (hasFailed.value = false),
  )
  return computed(() => hasFailed.value || message().isUnreadable)
}
