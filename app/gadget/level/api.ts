import type { Flag, Id, NameColor } from '@/core/types'
import { WHOLE_LIST, type Cursor, type CursorPage } from '../runtime/api'
import { apiRequest, path } from '../runtime/requests'

type InIsland = { islandId: Id }

/** Something that members do for experience. The whole list is saved at once, with fields that no view reads. */
export interface ExpConfigItem {
  description: string
  /** Gained each time; the service's own tasks have none and never show. */
  count: number
  /** What a day brings at most. */
  limit: number
  isOpen: Flag
  /** What the member has gained today. */
  obtain?: number
}

export interface UserIslandExp extends NameColor {
  avatarUrl: string
  nickName: string
  currentLevel: number
  currentLevelName: string
  nextLevel: number
  nextLevelName: string
  /** There is no higher level. */
  isFull: Flag
  currentExp: number
  upgradeExp: number
  rankList?: { avatarUrl: string }[]
  expConfigList?: ExpConfigItem[]
}

export interface IslandExpRankEntry extends NameColor {
  uid?: number
  avatarUrl: string
  nickName: string
  level: number
  levelName?: string
}

export const updateExpSystemOpen = (fields: InIsland & { expOpen: 0 | 1 }) =>
  apiRequest.post(path`/island/v3/islands/${fields.islandId}/system/exp/update`, fields)
export const listExpConfig = (fields: InIsland) =>
  apiRequest.post<{ list: ExpConfigItem[] }>(
    path`/island/v3/islands/${fields.islandId}/config/exp/list`,
    fields,
    WHOLE_LIST,
  )
export const updateExpConfig = (fields: InIsland & { expConfigJson: string }) =>
  apiRequest.post(path`/island/v3/islands/${fields.islandId}/config/exp/update`, fields)
export const updateRankConfig = (fields: InIsland & { rankConfigJson: string }) =>
  apiRequest.post(path`/island/v3/islands/${fields.islandId}/config/rank/update`, fields)
export const getUserIslandExp = ({ otherUid, ...fields }: InIsland & { otherUid: Id }) =>
  apiRequest.post<{ exp: UserIslandExp }>(path`/island/v2/user/${otherUid}/island/exp/rank`, fields, {
    needs: { exp: {} },
  })
export const listIslandExpRank = ({ islandId, ...cursor }: InIsland & Cursor) =>
  apiRequest.post<CursorPage<IslandExpRankEntry>>(path`/island/v2/island/${islandId}/rank/list`, cursor)
