import { getIslandInfo } from '@/core/api'
import { bus } from '@/core/bus'
import { POPUP_QUICKVIEW_TYPE } from '@/core/constants'
import { navigation } from '@/core/page/navigation'
import { openers } from '@/core/popups/openers'
import { openGadgetView } from '@/core/utils/gadgets'
import { appUrlToMp } from '@/core/utils/links'
import { formatParamToUrlSearch, getStrParams } from '@/core/utils/query'

type Query = Record<string, string>

const showArticle = (articleId?: string, commentId?: string) =>
  bus.$emit('EVENTBUT_OPEN_POPUP_QUICK_VIEW', { type: POPUP_QUICKVIEW_TYPE.ARTICLE, articleId, commentId })

async function openIsland(islandId: string) {
  const { current } = navigation
  const { island } = await getIslandInfo({ islandId })
  // Who has gone elsewhere meanwhile stays there.
  if (!island.defaultChannelId || navigation.current !== current) return
  await navigation.push(`/channel/${island.id}/${island.defaultChannelId}`)
}

const openGadget = (gadgetId: string, { path = '', ...query }: Query) =>
  openGadgetView(gadgetId, path + formatParamToUrlSearch(query, path.includes('?') ? '&' : '?'))

/** Goes where an app link of a notice leads; other links are not followed. */
export async function followNotice(link = ''): Promise<void> {
  const [address, name, number = '', queryText = ''] =
    /kivolive:\/\/([a-z]+)\/?(\d*)\/?(?:\?(.*))?$/i.exec(link) ?? []
  if (!address) return
  const query: Query = getStrParams(queryText)
  const { id, articleId, commentId } = query
  switch (name) {
    case 'articleDetail':
      return showArticle(id, commentId)
    case 'articleCommentDetail':
      return showArticle(articleId, id)
    case 'island':
      return id ? openIsland(id) : undefined
    case 'gadget':
      return openGadget(number, query)
    case 'poapDetail':
      return bus.$emit('SWITCH_POPUPDIGITAL', 'detail', id)
  }
  const path = appUrlToMp(address)
  if (path) await navigation.push(path)
  else void openers.downloadApp()
}
