/** Where pictures lie, by which their addresses tell who makes thumbnails of them. */
export interface PictureHosts {
  serviceDomain: string
  /** The maker's second domain, from which the service's pictures have moved. */
  secondServiceDomain: string
  resourceCdnHost: string
  /** Domains and hosts of the storage that resizes pictures itself. */
  cdnDomain: string
  objectStorageHost: string
}

const PROCESS = '?x-oss-process'
const VIDEO_FRAME = `${PROCESS}=video/snapshot,t_1000,f_png,w_0,h_0,m_fast,ar_auto`

export const cutAt = (url: string, mark: string): string => url.split(mark, 1)[0]!

/** An address without its query and its fragment. */
export const bareAddress = (url: string): string => url.split(/[?#]/, 1)[0]!

const processIn = (url: string) => /^[^?#]*\?(?:[^#]*&)?x-oss-process=([^&#]*)/.exec(url)?.[1] ?? ''

function sizePart(width: number | '', height: number | ''): string {
  if (Number.isInteger(width)) return `,h_${height === '' ? width : height},w_${width}`
  return width === '' && height === '' ? ',h_80,w_80' : ''
}

/**
 * How the addresses of pictures are read on these hosts; `usualFormat` is what the page's browsers can show. Without a
 * `usualSize` the storage has its own, and a thumbnail is as high as it is wide.
 */
export function createThumbnails(
  hosts: PictureHosts,
  defaultAvatar: string,
  usualFormat = 'webp',
  usualSize: number | '' = 100,
) {
  const { serviceDomain, secondServiceDomain, resourceCdnHost, cdnDomain, objectStorageHost } = hosts
  const secondDomain = `\\.${secondServiceDomain.replaceAll('.', '\\.')}`
  const isStored = (address: string) =>
    [serviceDomain, cdnDomain, objectStorageHost].some((host) => address.includes(host))

  /** Moves an address from the maker's second domain to the service's domain. */
  function replaceResourceUrl<T>(url: T | string = '', allMatches = false): T | string {
    if (typeof url !== 'string') return url
    return url.replace(new RegExp(secondDomain, allMatches ? 'gi' : 'i'), `.${serviceDomain}`)
  }

  /**
   * Has the object storage process a picture, in place of what its address asked for before. Whatever else stood behind
   * the address would keep the storage from it, and a picture that is not made smaller can be endless.
   */
  function getImgThumbnail(url = '', process = '/resize,m_lfit,h_400,w_618'): string {
    if (isStored(url) && processIn(url).startsWith('video/')) return url
    const isOld = isStored(url) || url.includes(`${PROCESS}=image`)
    return `${isOld ? bareAddress(url) : url}${PROCESS}=image${process}`
  }

  /**
   * The address of a post's picture at a width, with its watermark; with width 0 that of the picture as it was uploaded.
   */
  function formatArticleImg(url: string, width = 800): string {
    const address = replaceResourceUrl(url)
    if (!width) return cutAt(address, `${PROCESS}=image`)
    if (!isStored(address) && address.includes('?')) return address
    const watermarks = processIn(address).match(/\/watermark,[^/]*/g) ?? []
    return getImgThumbnail(address, `/resize,m_lfit,w_${width}/format,webp${watermarks.join('')}`)
  }

  /** The address of a thumbnail; of a video, that of its first picture. Outside pictures stay as they are. */
  function resetImgUrlWH(
    url?: string | null,
    width = usualSize,
    height = usualSize,
    kind?: 'avatar',
  ): string {
    if (!url) return defaultAvatar
    const address = replaceResourceUrl(url)
    if (address.startsWith(resourceCdnHost)) return `${address}?imageMogr2/thumbnail/${width}x${height}`
    if (!isStored(address)) return address
    if (address.includes('.mp4')) return bareAddress(address) + VIDEO_FRAME

    const format = address.includes('.gif') ? '' : `/format,${kind === 'avatar' ? 'jpeg' : usualFormat}`
    return getImgThumbnail(address, `/resize,m_lfit${sizePart(width, height)}${format}`)
  }

  return { formatArticleImg, getImgThumbnail, replaceResourceUrl, resetImgUrlWH }
}
