import type { RequestOptions } from '@/core/http'
import type { Channel, ChannelGroup, Flag, Id, Island, IslandMember, Role } from '@/core/types'
import { apiRequest, goApiRequest, path } from '../requests'
import type { Cursor, CursorPage } from './common'

type InIsland = { islandId: Id }

export interface IslandInfo {
  island: Partial<Island>
  /** The viewer's own membership and permission value. */
  member?: Partial<IslandMember>
  permission: string
  isMember: boolean
  /** The viewer's points. */
  point?: number
}

export const getIsland = ({ islandId }: InIsland) =>
  apiRequest.post<IslandInfo>(path`/island/v3/islands/${islandId}`, { islandId })
export const getIslandInfo = (fields: InIsland & { channelId?: Id }) =>
  apiRequest.post<{ island: Island; groupList?: ChannelGroup[]; isMember: boolean }>('/island/info', fields)

/** The channels outside every group stand in one with the id 0. */
export interface SortedGroup {
  id: number
  title: string
  channelList: { id: number; title: string; type: number }[]
}
export const listSortedGroups = (fields: InIsland) =>
  apiRequest.post<{ groupList?: SortedGroup[] }>('/island/info', fields)

export const getChannelInfo = ({ channelId }: { channelId: Id }, options?: RequestOptions) =>
  apiRequest.post<{ channel: Channel }>(path`/island/v4/channels/${channelId}`, {}, options)
export const listIslandChannels = ({ islandId }: InIsland) =>
  apiRequest.post<{ list: Channel[]; groupList: ChannelGroup[] }>(
    path`/island/v3/islands/${islandId}/channels`,
    { islandId },
  )

export const listIslandRoles = ({ islandId }: InIsland) =>
  apiRequest.post<{ list: Role[] }>(path`/island/v3/islands/${islandId}/roles`)
export const editIslandRole = ({
  groupId,
  ...fields
}: InIsland & { groupId: Id } & Partial<
    Pick<Role, 'title' | 'color' | 'fancyColor' | 'permission' | 'privilege' | 'description'>
  >) => apiRequest.post('/island/v4/islands/roles/edit', { ...fields, roleId: groupId })
export const getMemberRoles = ({ islandId, userId }: InIsland & { userId: Id }) =>
  apiRequest.post<{ list: Role[]; basePermission: number }>(
    path`/islandIdentity/${islandId}/members/${userId}/roles`,
  )

export const searchMembers = ({ islandId, ...fields }: InIsland & Cursor & { query: string }) =>
  apiRequest.post<CursorPage<IslandMember>>(path`/island/${islandId}/member/search`, fields)
export const listIslandMembers = (fields: InIsland & { pageToken?: string; size?: number }) =>
  goApiRequest.post<{ list: IslandMember[]; pageToken?: string }>('/g/v1/island/web/members', fields)

/** With a `member` in the reply the user has joined; without one an application waits. */
export const requestIslandJoin = ({
  islandId,
  ...fields
}: InIsland & { reason?: string; inviteCode?: string }) =>
  apiRequest.post<{ island?: Island; member?: IslandMember }>(
    path`/island/v4/islands/${islandId}/join`,
    fields,
  )
export const applyToJoinIsland = (fields: InIsland & { reason?: string }) =>
  apiRequest.post<{ joinApply?: object; member?: IslandMember }>('/island/join', fields)
/** The code by which people whom the viewer invites join; there may be none. */
export const getUserInviteInfo = (fields: InIsland) =>
  goApiRequest.post<{ inviteCode?: string }>('/g/v1/island/user/invite/info', fields)
export const kickMember = (fields: InIsland & { kickUid: Id }) => apiRequest.post('/island/kick', fields)

export const listRankConfig = ({ islandId }: InIsland) =>
  apiRequest.post<{ list: { level: number; name?: string }[] }>(
    path`/island/v2/island/${islandId}/config/rank/list`,
  )
export const isExpSystemOpen = ({ islandId }: InIsland) =>
  apiRequest.post<{ expOpen: Flag }>(path`/island/v3/islands/${islandId}/system/exp/isOpen`, { islandId })

/** Posts a card that leads to a gadget's content into a channel; `relatedType` is an `ISLAND_RELATED_TYPE_*` value. */
export const forwardToIsland = (fields: {
  targetIslandChannelId: Id
  relatedContent: string
  relatedImageUrl: string
  relatedJumpUrl: string
  relatedType: number
  content?: string
  syncUserPage?: 0 | 1
}) => apiRequest.post<{ islandChannelCmt: object }>('/island/forward', fields)

export interface Punishment {
  id: number
  /** An `ISLAND_PUNISH_TYPE` value. */
  type: number
  reason: string
  expireSecond?: number
  createTime: number
}

export const listMemberPunishments = ({
  islandId,
  otherUid,
  ...cursor
}: InIsland & { otherUid: Id } & Cursor) =>
  apiRequest.post<CursorPage<Punishment>>(
    path`/island/v3/islands/${islandId}/members/${otherUid}/punishments`,
    cursor,
  )
export const punishMember = (
  fields: InIsland & {
    otherUid: Id
    type: number
    expireSecond?: number
    reason?: string
    noticeChannelId?: Id
  },
) => apiRequest.post(path`/island/v3/islands/${fields.islandId}/members/${fields.otherUid}/punish`, fields)
export const deletePunishment = ({ islandId, punishmentId }: InIsland & { punishmentId: Id }) =>
  apiRequest.post(path`/island/v3/islands/${islandId}/punishments/${punishmentId}/delete`, { punishmentId })
