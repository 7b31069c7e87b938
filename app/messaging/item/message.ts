import { ISLAND_CMT_TYPE } from '@/core/api'
import { parseField } from '@/core/requests/records'
import type { ChannelMessage, ResourceInfo } from '@/core/types'
import { replaceResourceUrl, resetImgUrlWH } from '@/core/utils/images'

export { isAfter } from '@/core/messages/order'

/** The box into which the pictures and videos of a channel are fitted. */
export const MESSAGE_IMAGE_BOX = { width: 400, height: 225 } as const
const THUMBNAIL_SIDE = 500

const SYSTEM_NAME = '系统消息'

/** What a list adds to a message to show it. */
interface ChannelMessageViewFields {
  /** Stays the same when the service's copy takes the place of the local one. */
  key?: number
  /** Follows a message of the same sender closely, and so stands without avatar and name. */
  fold?: boolean
  /** The first message that the user had not read. */
  isFirstNew?: boolean
  isFirstOfDay?: boolean
  /** Its row is still to be drawn. */
  isWaiting?: boolean
  /** Its attachment can't be read. */
  isUnreadable?: boolean
  imageUrl?: string
  thumb?: string
  videoUrl?: string
  width?: number
  height?: number
}

export type ViewMessage = Omit<ChannelMessage, keyof ChannelMessageViewFields> & ChannelMessageViewFields

export const isMedia = ({ type }: Pick<ChannelMessage, 'type'>) =>
  type === ISLAND_CMT_TYPE.pic || type === ISLAND_CMT_TYPE.video

/** A copy that the service has not accepted. */
export const isLocal = ({ template, ids }: Pick<ChannelMessage, 'template' | 'ids'>) =>
  Boolean(template) && !ids

/** The attachment of a message; an empty record for none and for one that can't be read. */
export const resourceOf = ({ resourceInfo, resourceJson }: Partial<ChannelMessage>): ResourceInfo =>
  resourceInfo ?? parseField(resourceJson, {})

export type Size = { width: number; height: number }

/** The size of a picture in a box: shrunk to fit, never enlarged. */
export function fitInto(box: Size, { width, height }: Partial<Size>): Size {
  const ratio = Number(width) / Number(height)
  if (!width || !height || !(ratio > 0 && ratio < Infinity)) return { ...box }
  if (ratio > box.width / box.height) {
    const fitted = Math.min(width, box.width)
    return { width: fitted, height: fitted / ratio }
  }
  const fitted = Math.min(height, box.height)
  return { width: fitted * ratio, height: fitted }
}

/** A smaller picture could hardly be pointed at. */
const SMALLEST_FRAME = { width: 48, height: 24 } as const

/** The size in which a fitted picture shows. One that is very long or very wide loses its ends. */
export function frameOf(box: Size, { width, height }: Size): Size {
  const growth = Math.max(1, SMALLEST_FRAME.width / width, SMALLEST_FRAME.height / height)
  return { width: Math.min(box.width, width * growth), height: Math.min(box.height, height * growth) }
}

function mediaFields(message: ChannelMessage, box: Size): ChannelMessageViewFields {
  const resource = resourceOf(message)
  const resourceUrl = replaceResourceUrl(resource.resourceUrl ?? '')
  const coverUrl = replaceResourceUrl(resource.coverUrl ?? '')
  const size = fitInto(box, resource)
  if (message.type === ISLAND_CMT_TYPE.video) {
    return { ...size, imageUrl: coverUrl, thumb: coverUrl, videoUrl: resourceUrl }
  }
  const isStored = resourceUrl.startsWith('http')
  const thumb = isStored ? resetImgUrlWH(resourceUrl, THUMBNAIL_SIDE, THUMBNAIL_SIDE) : resourceUrl
  return { ...size, imageUrl: resourceUrl, thumb }
}

let lastKey = 0

/** A message of the service, or a local copy, as a list shows it. */
export function toViewMessage(message: ChannelMessage, box: Size = MESSAGE_IMAGE_BOX): ViewMessage {
  const shown: ViewMessage = {
    ...message,
    key: ++lastKey,
    fold: false,
    isFirstNew: false,
    isFirstOfDay: false,
    isUnreadable: false,
  }
  try {
    if (message.resourceJson) shown.resourceInfo = resourceOf(message)
    if (isMedia(message)) Object.assign(shown, mediaFields(message, box))
  } catch (error) {
    // An unreadable message costs its own row, not the page with which it came.
    console.error('a message cannot be read', error)
    shown.isUnreadable = true
  }
  if (message.type === ISLAND_CMT_TYPE.system) shown.nickName = SYSTEM_NAME
  return shown
}
