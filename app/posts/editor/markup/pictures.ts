import { crabArticleImages, type Id } from '@/core/api'
import { hideLoading, showLoading } from '@/core/utils/feedback'

const GROUP_SIZE = 20

/** Has the service copy outside pictures. Gives the copies by address; what it couldn't take is missing. */
export async function copyPictures(addresses: string[], channelId: Id): Promise<Map<string, string>> {
  const wanted = [...new Set(addresses)].filter((address) => /^(?:https?:)?\/\//i.test(address))
  const copies = new Map<string, string>()
  if (!wanted.length) return copies
  showLoading()
  for (let start = 0; start < wanted.length; start += GROUP_SIZE) {
    const imgUrls = JSON.stringify(wanted.slice(start, start + GROUP_SIZE))
    const reply = await crabArticleImages({ channelId, imgUrls }).catch(() => undefined)
    for (const [address, copy] of Object.entries(reply?.imgUrls ?? {})) if (copy) copies.set(address, copy)
  }
  hideLoading()
  return copies
}
