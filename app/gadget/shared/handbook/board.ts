/** The boards on which people offer items, and villagers who move. */
import type { Id } from '@/core/types'
import type { Cursor, CursorPage, FeedPost } from '../../runtime/api'
import { apiRequest } from '../../runtime/requests'

export const listNewestExchangePosts = ({
  size = 10,
  ...fields
}: Cursor & {
  /** The type of the posts: a `pageType` of `HANDBOOK_CHANGE_LIST`, or `HANDBOOK_PAGETYPE_MOVE`. */
  type: number
  islandId?: Id
}) => apiRequest.post<CursorPage<FeedPost>>('/animalCrossing/exchange/newestPost', { size, ...fields })
