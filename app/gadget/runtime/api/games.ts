import type { Flag, Id } from '@/core/types'
import { apiRequest, path } from '../requests'
import type { Cursor, CursorPage } from './common'

export interface GameCard {
  id: number
  gadgetId: number
  hasOwn?: Flag
  [detail: string]: unknown
}

export const listStocksByUid = (fields: { otherUid: Id } & Cursor) =>
  apiRequest.post<CursorPage<Record<string, unknown>>>('/animalCrossing/stock/listByUid', fields)
/** How much of each kind in the handbook a user has. */
export const getUserPageStatistic = (fields: { otherUid: Id }) =>
  apiRequest.post<{ statistic: { type: number; myCount: number; totalCount: number }[] }>(
    '/animalCrossingItem/userPageStatistic',
    fields,
  )
export const listUserVillagers = ({ userId }: { userId: Id }) =>
  apiRequest.post<{ list: { id: number; iconUrl: string; [detail: string]: unknown }[] }>(
    path`/animalCrossing/user/${userId}/animalHave`,
  )

export const listGameCardTypes = () => apiRequest.post<CursorPage<GameCard>>('/islandGadget/card/game/list')
export const listUserGameCards = ({ userId, ...cursor }: { userId: Id } & Cursor) =>
  apiRequest.post<CursorPage<GameCard>>(path`/islandGadget/card/user/${userId}/list`, cursor)
export const saveUserGameCard = (fields: { gameCardId: Id }) =>
  apiRequest.post('/islandGadget/card/user/save', fields)
export const deleteUserGameCard = (fields: { gameCardId: Id }) =>
  apiRequest.post('/islandGadget/card/user/delete', fields)
