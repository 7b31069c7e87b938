import { jsonStorage as shared } from '@/core/storage'

/** Local storage of JSON values; unlike the client's it keeps `null` as a value. */
export const jsonStorage = {
  ...shared,
  set: (key: string, value?: unknown) =>
    value === null ? localStorage.setItem(key, 'null') : shared.set(key, value),
}

/** A value that is gone once it is set to something empty. */
const kept = <T>(key: string) => ({
  set: (value: T) => jsonStorage.set(key, value || undefined),
  get: (): T | '' => shared.get<T>(key) ?? '',
})

const hidesStar4 = kept<boolean>('is_hide_general_star4')
const hidesTip = kept<boolean>('is_hide_general_tip')
const noticeChannel = (islandId: number | string) => kept<number | string>(`notice_channel_Id${islandId}`)

/** What single pages remember. */
export const savedSettings = {
  setNoticeChannelId: (islandId: number | string, channelId: number | string) =>
    noticeChannel(islandId).set(channelId),
  getNoticeChannelId: (islandId: number | string) => noticeChannel(islandId).get(),
  setCurrentSeason: (season: unknown) => jsonStorage.set('current_season', season),
  getCurrentSeason: () => shared.get<number | string>('current_season') ?? '',
  setIsHideGeneralStar4: hidesStar4.set,
  getIsHideGeneralStar4: hidesStar4.get,
  setIsHideGeneralTip: hidesTip.set,
  getIsHideGeneralTip: hidesTip.get,
}
