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
  const index = buttons.indexOf(document.activeElement as HTMLElement)
  if (!step || index < 0) return
  event.preventDefault()
  const [across, down] = step
  const { offsetLeft, offsetTop } = buttons[index]!
  const next = across
    ? buttons[index + across]
    : (down > 0 ? buttons.slice(index) : buttons.slice(0, index).reverse()).find(
        (button) => button.offsetTop !== offsetTop && button.offsetLeft === offsetLeft,
      )
  next?.focus()
}
