const STEPS: Record<string, [across: number, down: number]> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
}

/** Lets the arrow keys move the focus among the buttons of a grid that wraps as its width wants. */
export function moveInGrid(event: KeyboardEvent): void {
  const step = STEPS[event.key]
  const buttons = [...(event.currentTarget as HTMLElement).querySelectorAll<HTMLElement>('button')]
  const place = buttons.indexOf(document.activeElement as HTMLElement)
  if (!step || place < 0) return
  event.preventDefault()
  const [across, down] = step
  const { offsetLeft, offsetTop } = buttons[place]!
  const next = across
    ? buttons[place + across]
    : (down > 0 ? buttons.slice(place) : buttons.slice(0, place).reverse()).find(
        (button) => button.offsetTop !== offsetTop && button.offsetLeft === offsetLeft,
      )
  next?.focus()
}
