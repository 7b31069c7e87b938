import type { Id, SocialCard } from '@/core/types'
import { fetchSocialCardBaseInfo } from '../runtime/api'

/** The configurations of the islands that this page has shown. */
const kept = new Map<string, SocialCard>()

/** Gives an island's configuration; what is kept unless `refresh` is set. */
export async function GET_BASIC_INFO({
  islandId,
  refresh = false,
}: {
  islandId?: Id
  refresh?: boolean
}): Promise<SocialCard | null> {
  if (!islandId) return null
  const known = kept.get(String(islandId))
  if (known && !refresh) return known
  const { config } = await fetchSocialCardBaseInfo({ islandId })
  SET_BASIC_INFO(islandId, config)
  return config
}

/** The service's reply to a change. */
export const SET_BASIC_INFO = (islandId: Id, config: SocialCard): void =>
  void kept.set(String(islandId), config)
