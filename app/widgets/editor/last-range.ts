import { onScopeDispose, shallowRef } from 'vue'
import { useBus } from '@/core/bus'

/** The text that was selected when a context menu opened last, for the entry that replaces it. */
export function useLastRange() {
  const range = shallowRef<Range | null>(null)
  useBus('EVENTBUS_LAST_RANGE', (selected) => (range.value = selected))
  onScopeDispose(() => (range.value = null))
  return range
}
