import { savedSettings } from '@/core/storage'

/** Where the user left the client; the discover page when that isn't known. */
export function lastPath(): string {
  const islandId = savedSettings.getLastIslandId()
  const channelId = savedSettings.getLastChannelId()
  return islandId && channelId ? `/channel/${islandId}/${channelId}` : '/channel/discover'
}
