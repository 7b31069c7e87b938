import { once, removal } from '@/core/requests/outcome'
import type { Replies } from '@/core/requests/replies'
import type { Id } from '@/core/types'
import {
  ANY_RECORD,
  hasRow,
  listIdentityRoles,
  WHOLE_LIST,
  type Cursor,
  type CursorPage,
  type IdentityRole,
} from '../runtime/api'
import { apiRequest, path } from '../runtime/requests'

type InIsland = { islandId: Id }
type OfRole = InIsland & { groupId: Id }

/** Yesterday's people, and how their numbers have changed, as fractions. */
export interface IslandStatistic {
  yesterdayNewMember: number
  yesterdayVisited: number
  yesterdayChatCount: number
  percentOfNewMember: number
  percentOfVisited: number
  percentOfChatCount: number
}
export const getIslandStatistic = (fields: InIsland) =>
  apiRequest.post<{ statistic: IslandStatistic }>('/island/statisticInfo', fields, {
    needs: { statistic: {} },
  })

export const getMyMaxIdentityGroup = ({ islandId }: InIsland) =>
  apiRequest.post<{
    /** Missing when the user holds no group. */
    role?: IdentityRole
  }>(path`/islandIdentity/${islandId}/members/@me/roles/max`, {}, ANY_RECORD)

/** `permissionRequire` is the sum of the `RIGHTS` that are on. */
type GroupFields = { title: string; color: string; permissionRequire: number }
/** Nobody owns a group. */
export const createIdentityGroup = /* @__PURE__ */ once(
  ({ islandId, ...fields }: InIsland & GroupFields) =>
    apiRequest.post(path`/islandIdentity/${islandId}/roles/create`, fields),
  ({ islandId, ...shown }) => ({ read: async () => (await listIdentityRoles({ islandId })).list, shown }),
)
export const editIdentityGroup = ({ islandId, groupId, ...fields }: OfRole & GroupFields) =>
  apiRequest.post(path`/islandIdentity/${islandId}/roles/${groupId}/edit`, fields)
export const deleteIdentityGroup = /* @__PURE__ */ removal(
  ({ islandId, groupId }: OfRole, options) =>
    apiRequest.post(path`/islandIdentity/${islandId}/roles/${groupId}/delete`, {}, options),
  async ({ islandId, groupId }) => hasRow((await listIdentityRoles({ islandId })).list, groupId),
)
/** `jsonStr` holds the groups, the highest first, with their new levels. */
export const sortIdentityGroups = ({ islandId, ...fields }: InIsland & { jsonStr: string }) =>
  apiRequest.post(path`/islandIdentity/${islandId}/roles/sort`, fields)
export const listIdentityGroupColors = () =>
  apiRequest.get<{ list: string[] }>('/islandIdentity/colors', {}, WHOLE_LIST)

type OfMember = InIsland & { userId: Id; roleId: Id }
export const grantIdentityGroup = ({ islandId, userId, roleId }: OfMember) =>
  apiRequest.post(path`/islandIdentity/${islandId}/members/${userId}/roles/${roleId}/grant`)
export const revokeIdentityGroup = ({ islandId, userId, roleId }: OfMember) =>
  apiRequest.post(path`/islandIdentity/${islandId}/members/${userId}/roles/${roleId}/revoke`)
/** Replaces all groups that a member holds. */
export const setMemberIdentityGroups = ({
  islandId,
  userId,
  roleIdJson,
}: InIsland & { userId: Id; roleIdJson: string }) =>
  apiRequest.post(path`/islandIdentity/${islandId}/members/${userId}/roles/grants`, { roleIdJson })

/** The rights of a channel that can be limited to groups: 1 to see it, 2 to post there. */
export const grantChannelPermission = ({
  channelId,
  ...fields
}: {
  channelId: Id
  newPermissionRequire: number
  /** 1 limits the right to the groups, -1 opens it to everybody. */
  switchType: 1 | -1
  identityGroupIdJson: string
}) => apiRequest.post(path`/island/channel/${channelId}/grantPermission`, fields)
export const listChannelPermissionGroups = ({
  channelId,
  ...fields
}: {
  channelId: Id
  permissionRequire: number
}) =>
  apiRequest.post<{ list: IdentityRole[] }>(
    path`/island/channel/${channelId}/listGroupByPermission`,
    fields,
    WHOLE_LIST,
  )
export const getIslandChannelInfo = (fields: { id: Id }) =>
  apiRequest.post<{ channel: { newPermissionRequire?: number } }>('/island/channel/info', fields, {
    needs: { channel: {} },
  })

export const resortChannelGroups = (fields: InIsland & { groupIdJsonStr: string }) =>
  apiRequest.post('/island/group/resort', fields)
export const resortGroupsAndChannels = (fields: InIsland & { jsonStr: string }) =>
  apiRequest.post('/island/resortGroupAndChannel', fields)

export interface BlockedIsland {
  blockIslandId: number
  title: string
  coverUrl: string
}
export interface IslandSearchResult {
  id: number
  title: string
  coverUrl?: string
  thumbCoverUrl?: string
}
type OfBlock = InIsland & { blockIslandId: Id }
export const searchIslands = (fields: Cursor & { query: string }) =>
  apiRequest.post<CursorPage<IslandSearchResult>>('/island/searchIsland', fields)
export const listBlockedIslands = (fields: InIsland & Cursor) =>
  apiRequest.post<CursorPage<BlockedIsland>>(
    path`/island/v3/islands/${fields.islandId}/blocks`,
    fields,
    WHOLE_LIST,
  )
export const blockIsland = ({ islandId, blockIslandId }: OfBlock) =>
  apiRequest.post(path`/island/v3/islands/${islandId}/blocks/to-island/${blockIslandId}/block`)
export const releaseBlockedIsland = (fields: OfBlock) =>
  apiRequest.post(
    path`/island/v3/islands/${fields.islandId}/blocks/to-island/${fields.blockIslandId}/release`,
    fields,
  )

type OfPunished = InIsland & { otherUid: Id }
export const unbanIslandMember = ({ islandId, otherUid }: OfPunished) =>
  apiRequest.post(path`/island/v3/islands/${islandId}/members/${otherUid}/unban`)
export const getIslandPunishments = (fields: InIsland & Cursor) =>
  apiRequest.post<Replies['/island/v3/islands/{islandId}/punishments']>(
    path`/island/v3/islands/${fields.islandId}/punishments`,
    fields,
  )
export const unmuteMember = (fields: OfPunished) =>
  apiRequest.post(path`/island/v3/islands/${fields.islandId}/members/${fields.otherUid}/unmute`, fields)
