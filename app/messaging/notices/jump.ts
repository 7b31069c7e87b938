import { getIslandInfo } from '@/core/api'
import { bus } from '@/core/bus'
import { navigation } from '@/core/page/navigation'
import { openers } from '@/core/popups/openers'
import { openGadgetLink } from '@/core/utils/gadget-views'
import { openAppLink, openPost } from '@/core/utils/links'
import { getStrParams } from '@/core/utils/query'

async function openIsland(islandId: string) {
  const { current } = navigation
  const { island } = await getIslandInfo({ islandId })
  // A user who has gone to another page meanwhile stays there.
  if (!island.defaultChannelId || navigation.current !== current) return
  await navigation.push(`/channel/${island.id}/${island.defaultChannelId}`)
}

/** Goes where an app link of a notice leads; other links are not followed. */
export async function followNotice(link = ''): Promise<void> {
  const [address, name, number = '', queryText = ''] =
    /kivolive:\/\/([a-z]+)\/?(\d*)\/?(?:\?(.*))?$/i.exec(link) ?? []
  if (!address) return
  const query = getStrParams(queryText)
  const { id, articleId, commentId } = query
  switch (name) {
    case 'articleDetail':
      return openPost(id, commentId)
    case 'articleCommentDetail':
      return openPost(articleId, id)
    case 'island':
      return id ? openIsland(id) : undefined
    case 'gadget':
      return openGadgetLink(number, query)
    case 'poapDetail':
      return bus.$emit('SWITCH_POPUPDIGITAL', 'detail', id)
  }
  if (!openAppLink(address)) void openers.downloadApp()
}
