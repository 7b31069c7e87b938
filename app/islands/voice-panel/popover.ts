import { onBeforeUnmount, type Ref } from 'vue'
import { useListener } from '@/core/lifetime'
import { useEscape } from '@/core/popup'

/**
 * Closes the calling pop-over on Esc and on a press anywhere else. The element around it, in which its button stands
 * as well, counts as inside. The focus goes back to where it was.
 */
export function usePopover(box: Readonly<Ref<HTMLElement | null>>, close: () => void): void {
  useEscape(close)
  useListener(
    'pointerdown',
    (event) => {
      const around = box.value?.parentElement
      if (around && !event.composedPath().includes(around)) close()
    },
    { capture: true },
  )
  const focusedBefore = document.activeElement
  onBeforeUnmount(() => {
    const hasFocus = box.value?.contains(document.activeElement)
    if (hasFocus && focusedBefore instanceof HTMLElement) focusedBefore.focus({ preventScroll: true })
  })
}
