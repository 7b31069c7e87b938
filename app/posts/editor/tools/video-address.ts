import type { LinkPreview } from '@/core/api'
import { settings } from '@/core/settings'
import { videoFrameAddress } from '@/core/utils/video-frames'

const { domain, playerHost } = settings.videoSite

/** The id in the address of a video's page. */
function videoId(address: string): string | undefined {
  if (!URL.canParse(address)) return undefined
  const { hostname, pathname } = new URL(address)
  if (hostname !== domain && hostname !== `www.${domain}`) return undefined
  return /^\/video\/([^/]+)/.exec(pathname)?.[1]
}

/** Where a video plays: the player that its page names, or else the service's player with the video's id. */
export function playerAddress(page: string, { biliData }: LinkPreview): string | undefined {
  const id = videoId(page)
  return videoFrameAddress(biliData?.iframeUrl || (id && `https://${playerHost}/player.html?bvid=${id}`))
}
