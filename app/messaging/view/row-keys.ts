const STEPS: Record<string, number> = { ArrowUp: -1, ArrowDown: 1 }

/** Moves the focus from message to message; the focused one shows its buttons, and its menu opens from there. */
export function moveAmongMessages(event: KeyboardEvent): void {
  const step = STEPS[event.key]
  if (!step || event.altKey || event.ctrlKey) return
  const items = [...(event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>('.msg-item')]
  const index = items.findIndex((item) => item.contains(event.target as Node))
  // From the list itself the way leads to the newest message.
  const next = index < 0 ? items.at(-1) : items[index + step]
  if (!next) return
  event.preventDefault()
  next.focus()
}

/** A click leaves the focus where typing goes to the input; only the keyboard's focus may stay in the list. */
export function leaveFocus({ target }: FocusEvent): void {
  if (target instanceof HTMLElement && !target.matches(':focus-visible')) target.blur()
}
