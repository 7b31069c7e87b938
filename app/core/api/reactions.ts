import { apiClient, path } from '../requests/http'
import type { IslandMember } from '../types'
import type { CursorList, CursorPage, Id } from './common'

/** `reaction` is the emoji in its wire form. */
type Reaction = { messageId: Id; reaction: string }

export const createReaction = ({ messageId, reaction }: Reaction) =>
  apiClient.post(path`/island/v3/messages/${messageId}/reactions/create`, { reaction })
export const deleteReaction = ({ messageId, userId, reaction }: Reaction & { userId: Id }) =>
  apiClient.post(path`/island/v3/messages/${messageId}/members/${userId}/reactions/delete`, { reaction })
export const getReactionMembers = ({ messageId, ...fields }: Reaction & CursorPage) =>
  apiClient.post<CursorList<IslandMember>>(path`/island/v3/messages/${messageId}/reactions`, fields)
