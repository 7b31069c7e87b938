import { ossUpload } from '../../runtime/upload'

/** How much finer than the screen a drawing is. */
const SCALE = 1.5
/** Browsers draw nothing on a canvas beyond this. */
const LONGEST_SIDE = 16_384
const PATIENCE_MS = 60_000

/**
 * A picture as text, which can be drawn wherever it comes from. It rejects when there is none; the browser's copy
 * doesn't count, since it may have come without the leave to draw it.
 */
async function pictureText(address: string): Promise<string> {
  // A page shows none, and so neither does its drawing.
  if (address.startsWith('data:')) throw new Error('no address of a picture')
  const response = await fetch(address, { cache: 'reload' })
  const picture = await response.blob()
  if (!response.ok || !picture.type.startsWith('image/')) throw new Error(`no picture: ${address}`)
  const reader = new FileReader()
  reader.readAsDataURL(picture)
  await new Promise((resolve) => (reader.onloadend = resolve))
  return reader.result as string
}

/** Characters that text of people can hold and a drawing can't. */
const UNDRAWABLE = /[^\t\n\r\u{20}-\u{fffd}\u{10000}-\u{10ffff}]/gu

/**
 * An element as a drawing that needs nothing of the page: with the pictures themselves in place of their addresses, all
 * styles, and what stands around it for their sake. Pictures that can't be had stay out of it.
 */
async function drawingOf(element: HTMLElement, width: number, height: number) {
  // A page that nobody sees loads none of its pictures.
  const page = document.implementation.createHTMLDocument()
  const copy = page.importNode(element, true)
  const shown = element.querySelectorAll('img')
  const pictures = await Promise.all(
    [...copy.querySelectorAll('img')].map(async (image, place) => {
      image.removeAttribute('srcset')
      image.removeAttribute('loading')
      // Safari would leave it for a later drawing.
      image.decoding = 'sync'
      return (image.src = await pictureText(shown[place]!.src).catch(() => ''))
    }),
  )
  let whole: Element = copy
  for (let around = element.parentElement; around; around = around.parentElement) {
    const box = page.importNode(around, false)
    box.style.setProperty('display', 'contents', 'important')
    box.append(whole)
    whole = box
  }
  const style = page.createElement('style')
  style.textContent = [...document.styleSheets]
    .flatMap(({ cssRules }) => [...cssRules])
    .map(({ cssText }) => cssText)
    .join('\n')
  const [content, styles] = [whole, style].map((part) =>
    new XMLSerializer().serializeToString(part).replaceAll(UNDRAWABLE, ''),
  )
  const drawing =
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">${styles}` +
    `<foreignObject width="100%" height="100%">${content}</foreignObject></svg>`
  return { drawing, pictures }
}

export interface PosterOrder {
  /** An SVG text that needs nothing else. */
  drawing: string
  /** The pictures in it, each as text. */
  pictures: string[]
  width: number
  height: number
  background: string
}

/** Has the page that is there for it make a picture of a drawing. */
async function paint(order: PosterOrder) {
  const frame = Object.assign(document.createElement('iframe'), {
    src: 'poster_canvas.html',
    hidden: true,
  })
  const loaded = new Promise((resolve) => (frame.onload = resolve))
  document.body.append(frame)
  try {
    await loaded
    const { port1, port2 } = new MessageChannel()
    return await new Promise<Blob | null>((resolve) => {
      port1.onmessage = ({ data }: MessageEvent<Blob | null>) => resolve(data)
      setTimeout(() => resolve(null), PATIENCE_MS)
      frame.contentWindow!.postMessage(order, '*', [port2])
    })
  } finally {
    frame.remove()
  }
}

/** Draws an element as it stands on the page, stores it as a JPEG and gives its address. */
export async function storeDrawing(element: HTMLElement, background = '#fff'): Promise<string> {
  const { width, height } = element.getBoundingClientRect()
  const scale = Math.min(SCALE * devicePixelRatio, LONGEST_SIDE / Math.max(width, height))
  const drawn = await drawingOf(element, width, height)
  const picture = await paint({ ...drawn, width: width * scale, height: height * scale, background })
  if (!picture) throw new Error('nothing to draw')
  return ossUpload(new File([picture], 'poster.jpg', { type: picture.type }))
}
