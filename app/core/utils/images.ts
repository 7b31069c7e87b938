import { DEFAULT_AVATAR_URL, THEME_LIST, THEME_SETTING, WEB_IMAGE_BASE, settings } from '../constants'
import { jsonStorage } from '../storage'
import { createThumbnails } from './thumbnails'

const PROCESS = '?x-oss-process'

export const { formatArticleImg, getImgThumbnail, replaceResourceUrl, resetImgUrlWH } = createThumbnails(
  settings,
  DEFAULT_AVATAR_URL,
)

export const getTheme = () => jsonStorage.get<{ theme?: string }>(THEME_SETTING)?.theme

/** A picture that each theme has in its own colours. */
export const formatThemeImgUrl = (name: string) => `${WEB_IMAGE_BASE}${getTheme() ?? THEME_LIST.DARK}/${name}`

const withQuery = (url: string, pair: string) => `${url}${url.includes('?') ? '&' : '?'}${pair}`

/** An address that no cache knows, of a picture that the clipboard can take. */
export function addTimestamp(url: string): string {
  const isPlain = /\.(?:jpe?g|png)$/.test(url) || url.includes(PROCESS)
  const picture = isPlain ? url : withQuery(url, 'x-oss-process=image/format,png')
  return withQuery(picture, `timestamp=${Date.now()}`)
}

/** A picture's natural size. */
export async function imageSize(url: string): Promise<{ width: number; height: number }> {
  const image = new Image()
  const loaded = new Promise((resolve, reject) => {
    image.onload = resolve
    image.onerror = () => reject(new Error('the picture cannot be loaded'))
  })
  image.src = url
  await loaded
  return { width: image.naturalWidth, height: image.naturalHeight }
}

const FRAME_DELAY = 100

/** The address of a video's first picture. */
export async function createVideoCover({
  path,
  width,
  height,
}: {
  path: string
  width: number
  height: number
}): Promise<string> {
  const video = Object.assign(document.createElement('video'), {
    crossOrigin: 'anonymous',
    muted: true,
    preload: 'auto',
  })
  const playable = new Promise((resolve, reject) => {
    video.oncanplaythrough = resolve
    video.onerror = () => reject(new Error('the video cannot be played'))
  })
  video.src = path
  try {
    await playable
    await new Promise((resolve) => setTimeout(resolve, FRAME_DELAY))
    const canvas = new OffscreenCanvas(width, height)
    canvas.getContext('2d')!.drawImage(video, 0, 0, width, height)
    return URL.createObjectURL(await canvas.convertToBlob())
  } finally {
    // Otherwise the rest of the video would still be fetched.
    video.removeAttribute('src')
    video.load()
  }
}

export function dataUrlToBlob(dataUrl: string): Blob {
  const [head, data] = dataUrl.split(',')
  const bytes = Uint8Array.from(atob(data ?? ''), (character) => character.charCodeAt(0))
  return new Blob([bytes], { type: /^data:([^;]+)/.exec(head!)?.[1] })
}

/** All but drawings (SVG), which may never end. */
const PIXELS = /^data:image\/(?:png|jpeg|gif|webp);/
const ownPictures = new Map<string, string>()

/**
 * Pages show no `data:` addresses, since strangers can write them too. What the client itself has drawn or was handed as
 * one gets an address of the page.
 */
export function ownPicture(address: string): string {
  if (!PIXELS.test(address)) return address
  const shown = ownPictures.get(address) ?? URL.createObjectURL(dataUrlToBlob(address))
  ownPictures.set(address, shown)
  return shown
}
