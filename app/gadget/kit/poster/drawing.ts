import { toCanvas } from 'html-to-image'
import { ossUpload } from '../../runtime/upload'

/** How much finer than the screen a drawing is. */
const SCALE = 1.5

/**
 * A picture as text, which can be drawn wherever it comes from. It rejects when there is none; the browser's copy
 * doesn't count, since it may have come without the leave to draw it.
 */
export async function pictureText(address: string): Promise<string> {
  const response = await fetch(address, { cache: 'reload' })
  const picture = await response.blob()
  if (!response.ok || !picture.type.startsWith('image/')) throw new Error(`no picture: ${address}`)
  const reader = new FileReader()
  reader.readAsDataURL(picture)
  await new Promise((resolve) => (reader.onloadend = resolve))
  return reader.result as string
}

const NOTHING = 'data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw=='

/**
 * Puts the pictures themselves into an element, in place of their addresses. Those that can't be had stay out of it.
 */
const embedPictures = (element: HTMLElement) =>
  Promise.all(
    [...element.querySelectorAll('img')].map(async (image) => {
      if (!image.src.startsWith('data:')) image.src = await pictureText(image.src).catch(() => NOTHING)
      await image.decode().catch(() => {})
    }),
  )

/** Draws an element as it stands on the page, stores it as a JPEG and gives its address. */
export async function storeDrawing(element: HTMLElement, background = '#fff'): Promise<string> {
  // Videos can't be drawn.
  element.querySelectorAll('video').forEach((video) => video.remove())
  await embedPictures(element)
  const canvas = await toCanvas(element, {
    backgroundColor: background,
    pixelRatio: SCALE * devicePixelRatio,
    skipFonts: true,
  })
  const drawing = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/jpeg', 1))
  if (!drawing) throw new Error('nothing to draw')
  return ossUpload(new File([drawing], 'poster.jpg', { type: drawing.type }))
}
