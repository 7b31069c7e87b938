/**
 * Makes a JPEG of a drawing for the page that shows this one in a frame. Browsers give a canvas back only when the drawing
 * came by a `data:` address, which no other page may show.
 */
import type { PosterOrder } from '../kit/poster/drawing'

async function load(src: string): Promise<HTMLImageElement> {
  const picture = Object.assign(new Image(), { src })
  await picture.decode()
  return picture
}

async function paint({ drawing, pictures, width, height, background }: PosterOrder): Promise<Blob | null> {
  const reader = new FileReader()
  const read = new Promise((resolve) => (reader.onloadend = resolve))
  reader.readAsDataURL(new Blob([drawing], { type: 'image/svg+xml' }))
  await read
  // Of the vector pictures in a drawing Firefox draws only those that it knows already.
  await Promise.allSettled(pictures.map(load))
  const picture = await load(reader.result as string)
  const canvas = Object.assign(document.createElement('canvas'), { width, height })
  const context = canvas.getContext('2d')!
  context.fillStyle = background
  context.fillRect(0, 0, width, height)
  context.drawImage(picture, 0, 0, width, height)
  return new Promise((resolve) => canvas.toBlob(resolve, 'image/jpeg', 1))
}

addEventListener('message', ({ data, source, ports: [port] }: MessageEvent<PosterOrder>) => {
  if (source !== parent || !port) return
  paint(data).then(
    (picture) => port.postMessage(picture),
    () => port.postMessage(null),
  )
})
