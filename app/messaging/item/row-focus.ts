import { ref, type Ref } from 'vue'

/**
 * Whether the keyboard has reached a message, which then shows its buttons. They stay while a menu or a dialog is open
 * that one of them has opened, since the focus comes back from there.
 */
export function useRowFocus(row: Readonly<Ref<HTMLElement | null>>) {
  const isFocused = ref(false)
  /** Whether an element is outside menus and panels, which may also lie in the channel's view. */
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
