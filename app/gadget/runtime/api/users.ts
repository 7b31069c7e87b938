import type { Flag, Id, IslandMember, SignedInUser, UserBrief, UserExtInfo, UserProfile } from '@/core/types'
import { apiRequest, path } from '../requests'
import type { Cursor, CursorPage } from './common'

/** The user whom a token belongs to, as gadget pages know one. */
export type GadgetUser = SignedInUser & Pick<UserProfile, 'dNo' | 'sex' | 'city' | 'province'>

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
  apiRequest.post<{ user: UserProfile; extInfo?: Record<string, unknown> }>(path`/user/${uid}`, { islandId })
export const updateAccountInfo = (account: object) =>
  apiRequest.post('/animalCrossing/updateAccountInfo', { accountJson: JSON.stringify(account) })

export const followUser = (fields: { toUid: Id }) => apiRequest.post('/animalCrossing/follow', fields)
export const unfollowUser = (fields: { toUid: Id }) => apiRequest.post('/animalCrossing/unfollow', fields)
export const listFollows = ({ toUid, ...cursor }: { toUid: Id } & Cursor) =>
  apiRequest.post<CursorPage<UserBrief>>(path`/animalCrossing/user/${toUid}/follows`, cursor)
export const listFollowers = ({ toUid, ...cursor }: { toUid: Id } & Cursor) =>
  apiRequest.post<CursorPage<UserBrief>>(path`/animalCrossing/user/${toUid}/followers`, cursor)

export const addToBlacklist = (fields: { blockUid: Id }) =>
  apiRequest.post('/user/setIntoMyBlackList', fields)
export const removeFromBlacklist = (fields: { blockUid: Id }) =>
  apiRequest.post('/user/removeFromMyBlackList', fields)
export const listBlacklist = () => apiRequest.post<{ list: UserBrief[] }>('/user/blacklist')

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
