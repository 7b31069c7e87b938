/** What a page opens with one click in the client's window gets the second half of a double click there as well. */
let hasChanged = true

/** Called when another view or something over it comes or goes. */
export const noteChange = () => void (hasChanged = true)

/** What was clicked as a whole: what a button holds may change with each click. */
const controlOf = ({ target }: MouseEvent) => {
  const element = target as Element
  return element.closest('button, a, label, [role]') ?? element
}

/** The second half of a double click isn't meant for what has taken the place of the thing that was clicked. */
export function dropSecondHalves(): void {
  let clicked: Element | undefined
  const drop = (event: MouseEvent) => {
    if (event.detail < 2) {
      hasChanged = false
      clicked = controlOf(event)
    } else if (hasChanged || !clicked?.isConnected) {
      event.preventDefault()
      event.stopPropagation()
    }
  }
  addEventListener('click', drop, true)
}
