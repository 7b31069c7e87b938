import type { Replies } from '@/core/requests/replies'
import type { Id, SocialCard } from '@/core/types'
import { apiRequest } from '../requests'

/** An island without a configuration has a closed system. */
export const fetchSocialCardBaseInfo = async (fields: { islandId: Id }): Promise<{ config: SocialCard }> => {
  const path = '/kivo/social-card/base-info'
  const reply = await apiRequest.post<Replies[typeof path] | null>(path, fields)
  return { config: reply?.config ?? { open: 0 } }
}
