import type { CSSProperties } from 'vue'

type Position = 'rightBottom' | 'rightTop' | 'leftBottom' | 'leftTop' | 'top'

export interface CardPosition {
  position: Position
  style: CSSProperties
}

/** From the middle of the marker to the card's near edge, and to the edge in which its pointer sits. */
const [BESIDE, TO_POINTER] = [24, 31]
const ABOVE = 10

/** Beside the marker, towards the middle of the page. */
export function placeBeside(
  { x, y, width, height }: DOMRect,
  page: { width: number; height: number },
): CardPosition {
  const [middle, centre] = [x + width / 2, y + height / 2]
  const isRight = middle > page.width / 2
  const isLow = centre > page.height / 2
  const style = {
    ...(isRight ? { right: `${page.width - middle + BESIDE}px` } : { left: `${middle + BESIDE}px` }),
    ...(isLow ? { bottom: `${page.height - centre - TO_POINTER}px` } : { top: `${centre - TO_POINTER}px` }),
  }
  return { position: `${isRight ? 'left' : 'right'}${isLow ? 'Top' : 'Bottom'}`, style }
}

/** The card's lower edge lies above the marker. */
export const placeAbove = ({ x, y }: DOMRect): CardPosition => ({
  position: 'top',
  style: { left: `${x}px`, top: `${y - ABOVE}px` },
})
