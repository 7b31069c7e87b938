import type { Ref } from 'vue'
import { useListener } from '@/core/page/lifetime'

/** Hands over what is pasted while the focus is in the view or nowhere: both are meant for the view's input. */
export function usePaste(
  root: Readonly<Ref<HTMLElement | null>>,
  take: (file?: File, text?: string) => void,
): void {
  useListener('paste', (event) => {
    const target = event.target as HTMLElement
    const isInside = root.value?.contains(target) && !target.matches('input, textarea')
    if (!root.value?.offsetParent || (target !== document.body && !isInside)) return
    event.preventDefault()
    take(event.clipboardData?.files[0], event.clipboardData?.getData('text/plain'))
  })
}
