import { settings } from '@/core/constants'

type Segment = string | string[] | undefined

/** What a phone's browser shows in place of the island page. */
export function phonePageOf(params: {
  islandId?: Segment
  channelId?: Segment
  articleId?: Segment
}): string {
  const { islandId = '', channelId, articleId } = params
  // An address that names no channel has got a 0 in its place.
  const hasChannel = channelId && channelId !== '0'
  const [page, query] = articleId
    ? ['island-article', { id: String(articleId) }]
    : ['island', { id: String(islandId), ...(hasChannel && { c: String(channelId) }) }]
  return `${settings.phonePagesHost}kivo/${page}?${new URLSearchParams(query)}`
}
