import { RESOURCE_TYPE } from '@/core/api'
import { addressOf } from '@/core/utils/files'
import { imageSize } from '@/core/utils/images'

export const MAX_IMG_LENGTH = 9
export const MAX_SIZE = 20 * 1024 * 1024

/** A picture of the post as its record has it. */
export interface StoredPicture {
  resourceUrl: string
  resourceType: number
  width?: number
  height?: number
  size?: number
  isOriginalPhoto?: number
}

/** One that was chosen and isn't stored yet. */
export interface NewPicture {
  file: File
  baseUrl: string
}

export type Picture = StoredPicture | NewPicture
export const isNew = (picture: Picture): picture is NewPicture => 'file' in picture

/** Adds chosen files as far as there is room for them; `hasLarge` tells that some were too large to be taken. */
export function addPictures(list: Picture[], files: File[]) {
  const small = files.filter(({ size }) => size < MAX_SIZE)
  const added = small.map((file) => ({ file, baseUrl: addressOf(file) }))
  return { list: [...list, ...added].slice(0, MAX_IMG_LENGTH), hasLarge: small.length < files.length }
}

/** The list as the post carries it, with every new picture stored. Those that are stored already stay as they are. */
export async function storePictures(
  list: Picture[],
  upload: (files: File[]) => Promise<string[]>,
): Promise<StoredPicture[]> {
  const fresh = list.filter(isNew)
  const urls = fresh.length ? await upload(fresh.map(({ file }) => file)) : []
  return Promise.all(
    list.map(async (picture) => {
      if (!isNew(picture)) return picture
      const size = await imageSize(picture.baseUrl).catch(() => ({ width: 0, height: 0 }))
      const resourceUrl = urls[fresh.indexOf(picture)]!
      const { size: bytes } = picture.file
      return { resourceUrl, resourceType: RESOURCE_TYPE.pic, ...size, size: bytes, isOriginalPhoto: 1 }
    }),
  )
}
