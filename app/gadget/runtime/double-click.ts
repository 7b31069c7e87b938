import { controlOf } from '@/core/page/clicks'

/** What a page opens with one click in the client's window gets the second half of a double click there as well. */
let hasChanged = true

/** Called when another view or something over it comes or goes. */
export const noteChange = () => void (hasChanged = true)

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
