const STEPS: Record<string, (index: number) => number> = {
  ArrowDown: (index) => index + 1,
  ArrowUp: (index) => Math.max(0, index - 1),
  Home: () => 0,
  End: () => -1,
}

/** Lets the arrow keys move the focus among the buttons of a list. */
export function moveFocus(event: KeyboardEvent): void {
  const buttons = [...(event.currentTarget as HTMLElement).querySelectorAll('button')]
  const index = buttons.indexOf(event.target as HTMLButtonElement)
  const step = STEPS[event.key]
  if (!step || index < 0) return
  event.preventDefault()
  buttons.at(step(index))?.focus()
}
