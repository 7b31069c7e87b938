import type { Replies } from '@/core/replies'
import type { Id, SocialCard } from '@/core/types'
import { apiRequest } from '../requests'

/** An island without a configuration has a closed system. */
export const fetchSocialCardBaseInfo = async (fields: { islandId: Id }): Promise<{ config: SocialCard }> => {
  const path = '/kivo/social-card/base-info'
  const { config } = await apiRequest.post<Replies[typeof path]>(path, fields)
  return { config: config ?? { open: 0 } }
}
