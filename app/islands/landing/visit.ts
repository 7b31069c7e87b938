import { getIslandInfo, type getIslandInfoByGNo } from '@/core/api'
import { navigation } from '@/core/navigation'
import { openers, type IslandCardOptions } from '@/core/openers'
import { getBrowserKind, reportPixel } from '@/core/report'
import type { Island } from '@/core/types'
import { getIslandDefaultVisitChannelId } from '@/core/utils/islands'

export type IslandReply = Awaited<ReturnType<typeof getIslandInfoByGNo>>

const DISCOVER = '/channel/discover'

/** A text of the address's query; of one that stands there twice, the first. */
export function queryText(...names: string[]): string {
  const { query } = navigation.current
  for (const name of names) {
    const value = query[name]
    const text = Array.isArray(value) ? value[0] : value
    if (text) return text
  }
  return ''
}

export const reportVisit = (
  { island, isMember }: Partial<IslandReply>,
  place: { channelId?: string; postsId?: string },
) =>
  reportPixel('promotion_page_view', {
    islandId: island?.id,
    sourcePage: queryText('source', 'sourcePage'),
    promotionId: queryText('promotionId'),
    isMember: isMember ? 1 : 0,
    from: getBrowserKind(),
    channelId: '',
    ...place,
  })

/** Leads a member into the island, where it was left. */
export const enter = (island: Island, channelId: number | string = getIslandDefaultVisitChannelId(island)) =>
  navigation.replace(`/channel/${island.id}/${channelId}`)

/** Shows a visitor what the island is; closing the card leads to the others. */
export const introduce = (options: Omit<IslandCardOptions, 'showKivoLogo' | 'closeCallBack'>) =>
  void openers.showIslandCard({
    ...options,
    showKivoLogo: true,
    closeCallBack: () => void navigation.replace(DISCOVER),
  })

export const findIsland = (islandId: number | string) => getIslandInfo({ islandId })
