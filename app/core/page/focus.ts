import { onScopeDispose } from 'vue'

const places: (() => void)[] = []

/** Names where typing goes while nothing else holds the focus. The newest place counts. */
export function useTypingPlace(focus: () => void): void {
  places.push(focus)
  onScopeDispose(() => places.splice(places.indexOf(focus), 1))
}

const isTextField = (element: Element | null) =>
  element?.matches('input, textarea, select, [contenteditable]') ?? false

/** Whether a dialog or menu holds the focus, and what loads below it at `place` must not take it. */
export function isHeldByPopup(element: Element): boolean {
  const popup = document.activeElement?.closest('[aria-modal], [role=menu]')
  return Boolean(popup && !popup.contains(element))
}

/** Takes the focus to where typing goes. Where nothing can be typed, no button keeps it. */
export function returnToTyping(): void {
  const { activeElement: before } = document
  places.at(-1)?.()
  const isLeftBehind = before === document.activeElement && !isTextField(before)
  if (isLeftBehind && before instanceof HTMLElement) before.blur()
}

/**
 * Remembers where the focus is, for something that takes it for a while. The function that it gives takes it back: into
 * a dialog, to a field, or to what the keyboard had reached. A button that was only clicked doesn't want it, and typing
 * goes on.
 */
export function keepFocus(): () => void {
  const { activeElement: before } = document
  const isWanted = before?.matches(':focus-visible') || isTextField(before) || before?.closest('[aria-modal]')
  return () => {
    if (isWanted && before instanceof HTMLElement && before.isConnected) before.focus({ preventScroll: true })
    else returnToTyping()
  }
}
