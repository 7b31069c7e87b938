export interface Size {
  width: number
  height: number
}

/** Where a picture stands in the window. */
export interface PictureBox extends Size {
  left: number
  top: number
}

export interface Point {
  x: number
  y: number
}

/** Room for the controls around a picture that has just been opened. */
const MARGIN = 40
const LEAST_SIDE = 100
const GREATEST_SIDE = 5_000_000

/** A picture that has room stands in the middle; a larger one covers the window. */
const settle = (start: number, length: number, room: number) =>
  length <= room ? (room - length) / 2 : Math.min(0, Math.max(start, room - length))

/** The place of a newly opened picture: at its own size if that has room, never enlarged. */
export function fitPicture({ width, height }: Size, window: Size): PictureBox {
  const room = { width: window.width - 2 * MARGIN, height: window.height - 2 * MARGIN }
  const isSmall = width < room.width && height < room.height
  const isWide = width / height > window.width / window.height
  const fitting = isWide ? room.width / width : room.height / height
  const scale = isSmall ? 1 : Math.min(1, fitting)
  const size = { width: width * scale, height: height * scale }
  return {
    ...size,
    left: settle(0, size.width, window.width),
    top: settle(0, size.height, window.height),
  }
}

/** Scales a picture about a point, which stays where it is as far as the window's edges allow. */
export function zoomPicture(shown: PictureBox, factor: number, { x, y }: Point, window: Size): PictureBox {
  // Zooming out ends at the least size and doesn't enlarge what was smaller from the start.
  const least = Math.min(1, LEAST_SIDE / Math.min(shown.width, shown.height))
  const scale = Math.max(factor, least)
  const width = shown.width * scale
  const height = shown.height * scale
  if (Math.max(width, height) > GREATEST_SIDE) return shown
  return {
    width,
    height,
    left: settle(x - (x - shown.left) * scale, width, window.width),
    top: settle(y - (y - shown.top) * scale, height, window.height),
  }
}

/** Moves a picture along the axes on which it is larger than the window. */
export const movePicture = (shown: PictureBox, { x, y }: Point, window: Size): PictureBox => ({
  ...shown,
  left: settle(shown.left + x, shown.width, window.width),
  top: settle(shown.top + y, shown.height, window.height),
})
