import {
  DEFAULT_AVATAR_URL,
  SERVICE_DOMAIN,
  THEME_LIST,
  THEME_SETTING,
  WEB_IMAGE_BASE,
  settings,
} from '../constants'
import { jsonStorage } from '../storage'

const PROCESS = '?x-oss-process'
const VIDEO_FRAME = `${PROCESS}=video/snapshot,t_1000,f_png,w_0,h_0,m_fast,ar_auto`
const SECOND_DOMAIN = `\\.${settings.secondServiceDomain.replaceAll('.', '\\.')}`

/** Moves an address from the maker's second domain to the service's domain. */
export function replaceResourceUrl<T>(url: T | string = '', allMatches = false): T | string {
  if (typeof url !== 'string') return url
  return url.replace(new RegExp(SECOND_DOMAIN, allMatches ? 'gi' : 'i'), `.${SERVICE_DOMAIN}`)
}

const cutAt = (url: string, mark: string) => url.split(mark, 1)[0]!

/** Has the object storage process a picture, in place of what its address asked for before. */
export function getImgThumbnail(url: string, process = '/resize,m_lfit,h_400,w_618'): string {
  const plain = url.includes(`${PROCESS}=image`) ? cutAt(url, '?') : url
  return `${plain}${PROCESS}=image${process}`
}

function sizePart(width: number | '', height: number | ''): string {
  if (Number.isInteger(width)) return `,h_${height === '' ? width : height},w_${width}`
  return width === '' && height === '' ? ',h_80,w_80' : ''
}

/** The address of a thumbnail; of a video, that of its first picture. Outside pictures stay as they are. */
export function resetImgUrlWH(
  url?: string | null,
  width: number | '' = 100,
  height: number | '' = 100,
  kind?: 'avatar',
): string {
  if (!url) return DEFAULT_AVATAR_URL
  const address = replaceResourceUrl(url)
  if (address.startsWith(settings.resourceCdnHost)) {
    return `${address}?imageMogr2/thumbnail/${width}x${height}`
  }
  const processed = [SERVICE_DOMAIN, settings.cdnDomain, settings.objectStorageHost]
  if (!processed.some((host) => address.includes(host))) return address
  if (address.includes('.mp4')) return cutAt(address, '?') + VIDEO_FRAME

  const oldQuery = ['?timestamp=', '?t=', PROCESS].find((mark) => address.includes(mark))
  const format = address.includes('.gif') ? '' : `/format,${kind === 'avatar' ? 'jpeg' : 'webp'}`
  return getImgThumbnail(
    oldQuery ? cutAt(address, oldQuery) : address,
    `/resize,m_lfit${sizePart(width, height)}${format}`,
  )
}

/** The address of a post's picture at a width; with width 0 that of the picture as it was uploaded. */
export function formatArticleImg(url: string, width = 800): string {
  const address = replaceResourceUrl(url)
  if (!width) return cutAt(address, `${PROCESS}=image`)
  return address.includes('?') ? address : `${address}${PROCESS}=image/resize,m_lfit,w_${width}/format,webp`
}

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

/** A PNG data URL of a video's first picture. */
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
    const canvas = Object.assign(document.createElement('canvas'), { width, height })
    canvas.getContext('2d')!.drawImage(video, 0, 0, width, height)
    return canvas.toDataURL('image/png')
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
