import type { Flag, Id, IslandMember, SignedInUser, UserBrief, UserExtInfo, UserProfile } from '@/core/types'
import { apiRequest, path } from '../requests'
import type { Cursor, CursorPage } from './common'

/** What somebody plays Animal Crossing as. */
export interface AnimalPassport {
  acIsland?: string
  /** "北半球" or "南半球". */
  acHemisphere?: string
  acFruit?: string
  /** The friend code: three groups of four, with hyphens between them. */
  acNo?: string
  /** When the player came to the island. */
  acRegisterDate?: number | string
  /** The account that the cloud album takes its pictures from. */
  acRelatedTid?: number | string
}

/** The user whom a token belongs to, as gadget pages know one. */
export type GadgetUser = SignedInUser &
  Pick<UserProfile, 'dNo' | 'sex' | 'city' | 'province'> &
  AnimalPassport

/** What is said of a user beside their own record; the island's part only when it was asked for. */
export interface UserStanding {
  /** Whether the viewer follows the user. */
  relationship?: Flag
  followerCount?: number
  followCount?: number
  countBothJoinedIsland?: number
  countPunishmentLog?: number
  islandMember?: Partial<IslandMember> | null
  totalLikes?: number
  totalListCollected?: number
  totalGratitude?: number
}

/** Somebody in a list of follows. */
export interface FollowEntry extends UserBrief {
  sign?: string
  relationship?: Flag
}

export interface WebAuthUser {
  user: GadgetUser
  token?: string
  extInfo?: Partial<UserExtInfo>
}

/** Without `webAuthUser` the token is no longer valid. */
export const getUserInfoByToken = () =>
  apiRequest.post<{ webAuthUser?: WebAuthUser }>('/minappV2/getUserInfoByToken')
export const checkEditorRole = () => apiRequest.post<{ status: Flag }>('/animalCrossing/checkEditorRole')
export const getUserInfo = ({ uid, islandId }: { uid: Id; islandId?: Id }) =>
  apiRequest.post<{ user: UserProfile & AnimalPassport; extInfo?: UserStanding }>(path`/user/${uid}`, {
    islandId,
  })
export const updateAccountInfo = (account: object) =>
  apiRequest.post('/animalCrossing/updateAccountInfo', { accountJson: JSON.stringify(account) })

export const followUser = (fields: { toUid: Id }) => apiRequest.post('/animalCrossing/follow', fields)
export const unfollowUser = (fields: { toUid: Id }) => apiRequest.post('/animalCrossing/unfollow', fields)
export const listFollows = ({ toUid, ...cursor }: { toUid: Id } & Cursor) =>
  apiRequest.post<CursorPage<FollowEntry>>(path`/animalCrossing/user/${toUid}/follows`, cursor)
export const listFollowers = ({ toUid, ...cursor }: { toUid: Id } & Cursor) =>
  apiRequest.post<CursorPage<FollowEntry>>(path`/animalCrossing/user/${toUid}/followers`, cursor)

export const addToBlacklist = (fields: { blockUid: Id }) =>
  apiRequest.post('/user/setIntoMyBlackList', fields)
export const removeFromBlacklist = (fields: { blockUid: Id }) =>
  apiRequest.post('/user/removeFromMyBlackList', fields)
export const listBlacklist = () => apiRequest.post<{ list: FollowEntry[] }>('/user/blacklist')

export const listBothJoinedIslands = (fields: { otherUid: Id } & Cursor) =>
  apiRequest.post<CursorPage<{ id: number; title: string; coverUrl: string; member?: IslandMember }>>(
    '/island/listBothJoinedIsland',
    fields,
  )

export const getMiniProgramQrCode = ({
  page = 'pages/index/main',
  scene,
}: {
  page?: string
  scene: string
}) => apiRequest.post<{ url: string }>('/api/getTemporaryWxaQrCode', { page, scene, maCodeType: 2 })
export const getClientConfigs = (fields: { clientType: Id; clientVersion: string }) =>
  apiRequest.get<Record<string, unknown>>('/api/kivo/client/configs', fields)
