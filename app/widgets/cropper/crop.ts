export interface Size {
  width: number
  height: number
}

/** How a picture lies under the crop box: its scale, and its corner seen from the box's. */
export interface Placing {
  scale: number
  x: number
  y: number
}

/** The part of the picture that the crop box takes at first. */
const FIRST_PART = 0.8
const MAX_ZOOM = 10

/** The largest box of a proportion that an area has room for. */
export function fitBox(proportion: Size, area: Size): Size {
  const scale = Math.min(area.width / proportion.width, area.height / proportion.height)
  return { width: proportion.width * scale, height: proportion.height * scale }
}

const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)

/** The picture always covers the whole box. */
export function within({ scale, x, y }: Placing, picture: Size, box: Size): Placing {
  return {
    scale,
    x: clamp(x, box.width - picture.width * scale, 0),
    y: clamp(y, box.height - picture.height * scale, 0),
  }
}

/** The scale at which the picture just covers the box. */
const leastScale = (picture: Size, box: Size) =>
  Math.max(box.width / picture.width, box.height / picture.height)

export function firstPlacing(picture: Size, box: Size): Placing {
  const scale = leastScale(picture, box) / FIRST_PART
  return {
    scale,
    x: (box.width - picture.width * scale) / 2,
    y: (box.height - picture.height * scale) / 2,
  }
}

/** Zooms about a point of the box, by default its middle. */
export function zoomed(
  { scale: before, x, y }: Placing,
  factor: number,
  picture: Size,
  box: Size,
  point = { x: box.width / 2, y: box.height / 2 },
): Placing {
  const least = leastScale(picture, box)
  const scale = clamp(before * factor, least, least * MAX_ZOOM)
  const grown = scale / before
  return within(
    { scale, x: point.x - (point.x - x) * grown, y: point.y - (point.y - y) * grown },
    picture,
    box,
  )
}

/** How far the picture is zoomed in, from 0 to 1, in steps that look even. */
export const zoomLevel = ({ scale }: Placing, picture: Size, box: Size) =>
  Math.log(scale / leastScale(picture, box)) / Math.log(MAX_ZOOM)

/** The factor that leads to a level. */
export const factorTo = (level: number, placing: Placing, picture: Size, box: Size) =>
  MAX_ZOOM ** (level - zoomLevel(placing, picture, box))

/** Draws what lies under the box at the size asked for. */
export async function cutOut(
  picture: CanvasImageSource,
  { scale, x, y }: Placing,
  box: Size,
  { width, height }: Size,
): Promise<File> {
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const context = canvas.getContext('2d')!
  context.imageSmoothingQuality = 'high'
  context.drawImage(
    picture,
    -x / scale,
    -y / scale,
    box.width / scale,
    box.height / scale,
    0,
    0,
    width,
    height,
  )
  const blob = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'))
  if (!blob) throw new Error('the picture cannot be drawn')
  return new File([blob], `${Date.now()}.jpg`, { type: blob.type })
}
