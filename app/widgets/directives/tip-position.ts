export type Side = 'top' | 'left' | 'bottom' | 'right'

interface Size {
  width: number
  height: number
}
export type Box = Size & { left: number; top: number }

/** Between the element and the tooltip, where the pointer stands. */
const GAP = 8
/** Between the tooltip and the window's edge. */
const MARGIN = 4

const OPPOSITE: Record<Side, Side> = { top: 'bottom', bottom: 'top', left: 'right', right: 'left' }

const clamp = (value: number, limit: number) => Math.max(MARGIN, Math.min(value, limit - MARGIN))

function room(side: Side, anchor: Box, view: Size): number {
  if (side === 'top') return anchor.top
  if (side === 'left') return anchor.left
  if (side === 'bottom') return view.height - anchor.top - anchor.height
  return view.width - anchor.left - anchor.width
}

/**
 * Puts a tooltip at the middle of its element's edge: on the other side where the wanted one has no room for it, and
 * pushed back into the window along that edge. `turn` is where its pointer stands, measured along the same edge.
 */
export function placeTip(wanted: Side, anchor: Box, tip: Size, view: Size) {
  const stands = wanted === 'top' || wanted === 'bottom'
  const needed = (stands ? tip.height : tip.width) + GAP
  const other = OPPOSITE[wanted]
  const fits = room(wanted, anchor, view) >= needed || room(other, anchor, view) < needed
  const side = fits ? wanted : other

  const middle = stands ? anchor.left + anchor.width / 2 : anchor.top + anchor.height / 2
  const length = stands ? tip.width : tip.height
  const along = clamp(middle - length / 2, (stands ? view.width : view.height) - length)
  const across = {
    top: anchor.top - needed,
    left: anchor.left - needed,
    bottom: anchor.top + anchor.height + GAP,
    right: anchor.left + anchor.width + GAP,
  }[side]
  return { side, left: stands ? along : across, top: stands ? across : along, turn: middle - along }
}
