import { onBeforeUnmount, type Ref } from 'vue'
import { keepFocus } from '@/core/page/focus'
import { useListener } from '@/core/page/lifetime'
import { useEscape } from '@/core/popups/popup'

/**
 * Closes the calling pop-over on Esc and on a press anywhere else. The element around it, in which its button stands
 * as well, counts as inside, and so does what the pop-over has opened above the page. The focus goes back to where it
 * was.
 */
export function usePopover(box: Readonly<Ref<HTMLElement | null>>, close: () => void): void {
  useEscape(close)
  useListener(
    'pointerdown',
    (event) => {
      const around = box.value?.parentElement
      const path = event.composedPath()
      if (around && !path.includes(around) && path.includes(around.closest('body > *')!)) close()
    },
    { capture: true },
  )
  const giveFocusBack = keepFocus()
  onBeforeUnmount(() => {
    if (box.value?.contains(document.activeElement)) giveFocusBack()
  })
}
