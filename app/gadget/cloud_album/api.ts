import type { Flag } from '@/core/types'
import { ANY_RECORD, type Cursor, type CursorPage } from '../runtime/api'
import { apiRequest } from '../runtime/requests'

export const MEDIA_TYPE = { PHOTO: 1, VIDEO: 3 } as const

export interface MediaItem {
  id: number
  type: number
  imageUrl?: string | null
  videoUrl?: string | null
  videoCoverUrl?: string | null
  createTime: number | string
}

export const listMedias = (fields: Cursor) =>
  apiRequest.post<CursorPage<MediaItem>>('/animalCrossing/medias', { ...fields, type: '' })
export const deleteMedias = ({ ids }: { ids: number[] }) =>
  apiRequest.post('/animalCrossing/media/delete', { ids: ids.join() })

/** The code by which the service knows whose post it has found. */
export const initBindingCode = () =>
  apiRequest.post<{ code: string }>('/animalCrossing/initializeTIDBindingCode')
export const getSyncState = () =>
  apiRequest.post<{ isSyncT?: Flag }>('/animalCrossing/isSyncT', {}, ANY_RECORD)
