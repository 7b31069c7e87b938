/** How far, in pixels, a hand moves that only clicks. */
const STILL = 3

const markedRange = () => {
  const selection = getSelection()
  return selection?.type === 'Range' ? selection.getRangeAt(0) : undefined
}

/** Whether the pointer is on text that is marked. */
export const isOnMarkedText = ({ clientX, clientY }: MouseEvent): boolean =>
  [...(markedRange()?.getClientRects() ?? [])].some(
    ({ left, right, top, bottom }) =>
      left <= clientX && clientX <= right && top <= clientY && clientY <= bottom,
  )

/** What was pressed as a whole: the icons and texts in it may be drawn anew with each click. */
export const controlOf = ({ target }: Event): Element =>
  (target as Element).closest('button, a, label, [role]') ?? (target as Element)

/** The click that ends the marking of text with the pointer opens nothing. */
export function dropClicksThatMark(): void {
  let press = { x: 0, y: 0 }
  let hasMarked = false
  const onWindow = { capture: true }
  addEventListener(
    'mousedown',
    ({ clientX, clientY }) => {
      press = { x: clientX, y: clientY }
      hasMarked = false
    },
    onWindow,
  )
  document.addEventListener('selectionchange', () => (hasMarked = markedRange() !== undefined))
  addEventListener(
    'click',
    (event) => {
      const hasMoved = Math.hypot(event.clientX - press.x, event.clientY - press.y) > STILL
      if (!hasMarked || !hasMoved || !event.detail || !markedRange()?.intersectsNode(event.target as Node))
        return
      event.preventDefault()
      event.stopPropagation()
    },
    onWindow,
  )
}

/** The second half of a double click belongs to the control that the first half hit, and to nothing in its place. */
export function dropSecondHalvesElsewhere(): void {
  let pressed: Element | undefined
  const drop = (event: MouseEvent) => {
    if (event.button !== 0) return
    if (event.detail < 2) {
      if (event.type === 'mousedown') pressed = controlOf(event)
    } else if (!pressed?.isConnected || !pressed.contains(event.target as Node)) {
      event.preventDefault()
      event.stopPropagation()
    }
  }
  for (const name of ['mousedown', 'click', 'dblclick'] as const)
    addEventListener(name, drop, { capture: true })
}
