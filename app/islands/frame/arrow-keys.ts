const STEPS: Record<string, (place: number) => number> = {
  ArrowDown: (place) => place + 1,
  ArrowUp: (place) => Math.max(0, place - 1),
  Home: () => 0,
  End: () => -1,
}

/** Lets the arrow keys move the focus among the buttons of a list. */
export function moveFocus(event: KeyboardEvent): void {
  const buttons = [...(event.currentTarget as HTMLElement).querySelectorAll('button')]
  const place = buttons.indexOf(event.target as HTMLButtonElement)
  const step = STEPS[event.key]
  if (!step || place < 0) return
  event.preventDefault()
  buttons.at(step(place))?.focus()
}
