import type { PanelPlace } from './actions'
import { isInVoiceChannel } from './rights'

/** Heights of the panels that a message opens. */
const PANEL_HEIGHT = { reactions: 285, gifts: 295 } as const
type Panel = keyof typeof PANEL_HEIGHT

const isInLowerHalf = (top: number) => top > window.innerHeight / 2

/** Beside the buttons of a message: above it in the lower half of the window, else from its top down. */
export function placeBesideButtons(row: DOMRect, panel: Panel): PanelPlace {
  const side = { right: isInVoiceChannel() ? 10 : 35 }
  return isInLowerHalf(row.top)
    ? { ...side, top: row.top - PANEL_HEIGHT[panel] - 30 }
    : { ...side, top: row.top - 37 }
}

/** At the reactions below a message. */
export function placeAtReactions(row: DOMRect, panel: Panel): PanelPlace {
  const side = isInVoiceChannel() ? { right: 10 } : { left: 75 }
  return isInLowerHalf(row.top)
    ? { ...side, top: row.top - PANEL_HEIGHT[panel] }
    : { ...side, top: row.bottom - 55 }
}

/** Room that a panel needs beside the point of a right click. */
const ROOM = { below: 200, right: 500 }

/** Where a panel lies in the view of its channel. */
export function placeInView({ type, pos, ...place }: PanelPlace, view: DOMRect) {
  if (type !== 'rightClick' || !pos) return place
  const vertical = view.bottom - pos.y < ROOM.below ? { bottom: 80 } : { top: pos.y - 55 }
  const horizontal = view.right - pos.x < ROOM.right ? { right: 10 } : { left: pos.x - 345 }
  return { ...vertical, ...horizontal }
}
