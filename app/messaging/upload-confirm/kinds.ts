import { RESOURCE_TYPE } from '@/core/api'

export interface Size {
  width: number
  height: number
}

/** What a message can carry: what each kind is called, and its largest size in MiB. */
export const KINDS = {
  picture: { type: RESOURCE_TYPE.pic, title: '图片', limit: 20 },
  video: { type: RESOURCE_TYPE.video, title: '视频', limit: 100 },
  /** Called by its own name. */
  file: { type: RESOURCE_TYPE.file, title: '', limit: 100 },
} as const

export function kindOf(mimeType: string) {
  if (mimeType.includes('video/mp4')) return KINDS.video
  return mimeType.includes('image') ? KINDS.picture : KINDS.file
}

const LONGER_SIDE = 100

/** The size in which the preview shows a picture. */
export function thumbnailSize({ width, height }: Size): Size {
  return width <= height
    ? { width: Math.floor((LONGER_SIDE * width) / height), height: LONGER_SIDE }
    : { width: LONGER_SIDE, height: Math.floor((LONGER_SIDE * height) / width) }
}
