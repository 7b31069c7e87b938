import { ref, type Ref } from 'vue'

/**
 * Whether the keyboard has reached a message, whose buttons stay as long: also while a menu or a dialog is open that
 * one of them has opened, since the focus comes back from there.
 */
export function useRowFocus(row: Readonly<Ref<HTMLElement | null>>) {
  const isFocused = ref(false)
  /** Panels may lie in the view of their channel. */
  const isBeside = (element: EventTarget | null) =>
    element instanceof Element &&
    element.closest('#app') !== null &&
    element.closest('[role=dialog]') === row.value?.closest('[role=dialog]')
  const holds = (element: EventTarget | null) => row.value?.contains(element as Node | null) ?? false

  function comeBack({ target }: FocusEvent) {
    if (!isBeside(target)) return
    document.removeEventListener('focusin', comeBack)
    isFocused.value &&= holds(target)
  }
  function leave({ relatedTarget: next }: FocusEvent) {
    if (next && !isBeside(next)) document.addEventListener('focusin', comeBack)
    else isFocused.value &&= holds(next)
  }
  function enter({ target }: FocusEvent) {
    isFocused.value = (target as Element).matches(':focus-visible')
  }
  return { isFocused, enter, leave }
}
