import dayjs from 'dayjs'
import type { MediaItem } from './api'

export interface AlbumDayGroup {
  /** The day as "YYYY-MM-DD". */
  key: string
  list: MediaItem[]
}

/** What belongs to one day stands together, wherever it came in the list. */
export function groupByDay(medias: readonly MediaItem[]): AlbumDayGroup[] {
  const days = new Map<string, MediaItem[]>()
  for (const media of medias) {
    const key = dayjs(media.createTime).format('YYYY-MM-DD')
    days.set(key, [...(days.get(key) ?? []), media])
  }
  return [...days].map(([key, list]) => ({ key, list }))
}

export function dayName(key: string, now = Date.now()): string {
  const day = dayjs(key)
  if (day.isSame(now, 'day')) return '今天'
  if (day.add(1, 'day').isSame(now, 'day')) return '昨天'
  return day.isSame(now, 'year') ? day.format('MM-DD') : key
}
export const weekday = (key: string): string => `星期${'日一二三四五六'[dayjs(key).day()]}`
