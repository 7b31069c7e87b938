import { savedSettings } from '@/core/storage'

/** Where the user left the client; the discover page when that isn't known. */
export function lastPath(): string {
  const islandId = savedSettings.getLastIslandId()
  if (!islandId || !savedSettings.getLastChannelId()) return '/channel/discover'
  // The last channel may be another island's: gadgets and homepages are no channels.
  return `/channel/${islandId}/${savedSettings.getLastSelectedTextChannelId(islandId) || 0}`
}
