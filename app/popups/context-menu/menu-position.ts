interface Size {
  width: number
  height: number
}

/** The distances of a fixed box from the edges of the window, in pixels. */
export interface MenuPosition {
  left?: string
  right?: string
  top?: string
  bottom?: string
  maxHeight?: string
}

/** How near the right edge the menu opens to the left of the pointer. */
const RIGHT_EDGE = 160
const TOP_GAP = 30

/** Puts a menu at the pointer: below and to the right of it where there is room. */
export function placeMenu({ x, y }: { x: number; y: number }, height: number, view: Size): MenuPosition {
  const side = x >= view.width - RIGHT_EDGE ? { right: `${view.width - x}px` } : { left: `${x}px` }
  if (y + height <= view.height) return { ...side, top: `${y}px` }
  return { ...side, top: `${y > height ? y - height : TOP_GAP}px` }
}

const ROW_ROOM = 40

/** Puts a sub-menu beside its row, on the side of the window where there is more room. */
export function placeSubMenu(row: Pick<DOMRect, 'left' | 'right' | 'top'>, view: Size): MenuPosition {
  const middle = view.height / 2
  return {
    maxHeight: `${middle - ROW_ROOM}px`,
    ...(row.top > middle ? { bottom: `${view.height - row.top - ROW_ROOM}px` } : { top: `${row.top}px` }),
    ...(row.left > view.width / 2 ? { right: `${view.width - row.left}px` } : { left: `${row.right}px` }),
  }
}
