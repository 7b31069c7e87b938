import type { Id, UserBrief } from '@/core/types'
import { apiRequest, path } from '../requests'
import type { Cursor, CursorPage } from './common'

/** A post of the feed pages. */
export interface FeedPost extends UserBrief {
  id: number
  type: number
  content: string
  /** JSON text of a list of addresses. */
  imageUrls?: string | null
  createTime: number
  [detail: string]: unknown
}

export interface FeedComment extends UserBrief {
  id: number
  content: string
  createTime: number
  [detail: string]: unknown
}

export const listIslandPosts = ({ size = 10, ...fields }: Cursor & { islandId: Id; islandChannelId?: Id }) =>
  apiRequest.post<CursorPage<FeedPost>>('/animalCrossing/posts', { size, ...fields })
export const listUserPosts = ({ userId, size = 10, ...fields }: Cursor & { userId: Id }) =>
  apiRequest.post<CursorPage<FeedPost>>(path`/animalCrossing/user/${userId}/posts`, { size, ...fields })
export const getPost = ({ postId }: { postId: Id }) =>
  apiRequest.get<{ post: FeedPost }>(path`/animalCrossing/post/${postId}`)

export const createPost = (fields: {
  type?: number
  /** JSON text of a list of addresses. */
  imageUrls?: string
  content?: string
  useWatermark?: 0 | 1
  relatedTopicId?: Id
  resourceUrl?: string
  coverUrl?: string
  relatedExchangeId?: Id
  relatedImageUrl?: string
  relatedContent?: string
  canForward?: 0 | 1
  islandId?: Id
  islandChannelId?: Id
}) =>
  apiRequest.post<{ post: FeedPost }>('/animalCrossing/post', {
    type: 1,
    imageUrls: '',
    content: '',
    useWatermark: 0,
    relatedTopicId: 0,
    resourceUrl: '',
    coverUrl: '',
    ...fields,
  })

type OnePost = { postId: Id }

export const deletePost = ({ postId }: OnePost) =>
  apiRequest.post(path`/animalCrossing/post/${postId}/delete`)
export const hidePost = ({ postId }: OnePost) => apiRequest.post(path`/animalCrossing/post/${postId}/hide`)
export const recommendPost = ({ postId }: OnePost) =>
  apiRequest.post(path`/animalCrossing/post/${postId}/recommend`)
export const likePost = ({ postId }: OnePost) => apiRequest.post(path`/animalCrossing/post/${postId}/like`)

export const listComments = (fields: OnePost & Cursor & { parentCommentId?: Id }) =>
  apiRequest.post<CursorPage<FeedComment>>('/animalCrossing/comments', fields)
export const getComment = ({ commentId }: { commentId: Id }) =>
  apiRequest.post<{ comment: FeedComment; postUid: number }>(path`/animalCrossing/comment/${commentId}`)
export const addComment = (fields: OnePost & { replyCommentId?: Id; content: string }) =>
  apiRequest.post<{ comment: FeedComment }>('/animalCrossing/comment', fields)
export const deleteComment = ({ commentId }: { commentId: Id }) =>
  apiRequest.post(path`/animalCrossing/comment/${commentId}/delete`)

export const getSpringFestivalRank = () =>
  apiRequest.post<{ list: UserBrief[]; updateTime: number }>('/animalCrossing/post/spring/festival/rank')
