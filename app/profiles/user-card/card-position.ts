export interface Rect {
  left: number
  top: number
  width: number
  height: number
}

/** Where the card's corner lies, and to which sides of it the card grows. */
export interface CardCorner {
  left: number
  top: number
  pos: 'top' | 'bottom'
  posX: 'left' | 'right'
}

/** The card with the room around it. */
const ROOM = 360
/** The title bar stays free. */
const LEAST_TOP = 50

/** Beside an anchor: to its right where there is room, and along its upper or lower edge. It may cover a wide one. */
export function placeBeside(anchor: Rect, page: { width: number; height: number }): CardCorner {
  const right = anchor.left + anchor.width
  const bottom = anchor.top + anchor.height
  const isLow = bottom > page.height / 2
  return {
    ...(right > page.width - ROOM
      ? { left: Math.max(anchor.left, ROOM), posX: 'left' }
      : { left: right, posX: 'right' }),
    top: Math.max(isLow ? bottom : anchor.top, LEAST_TOP),
    pos: isLow ? 'top' : 'bottom',
  }
}

/** A card higher than half the page hangs from its upper edge, and ends above the page's end. */
export function placeLoaded(corner: CardCorner, cardHeight: number, pageHeight: number): CardCorner {
  if (cardHeight <= pageHeight / 2) return corner
  return { ...corner, pos: 'bottom', top: Math.min(corner.top, pageHeight - cardHeight) }
}
