import { onErrorCaptured, ref, watch } from 'vue'

/** A handler that fails under the user's hand; the message itself is all right. */
const BY_HAND = /event handler|#runtime-[56]$/

/** Whatever a message does, it costs only its own row: tells whether a part of the row could not be drawn. */
export function useBoundary(content: () => unknown) {
  const hasFailed = ref(false)
  onErrorCaptured((error, _part, place) => {
    console.error('a part of a message failed', error)
    if (!BY_HAND.test(place)) hasFailed.value = true
    return false
  })
  watch(content, () => (hasFailed.value = false))
  return hasFailed
}
