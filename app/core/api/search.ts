import type { RequestOptions } from '../requests/http'
import type { ChannelMessage, IslandMember, NameColor, UserBrief } from '../types'
import type { Id, InIsland, NumberedPage, TokenList, TokenPage } from './common'
import { gatewayClient } from './gateway'

/** Without a hit there is no list. */
export type Found<T> = { list?: T[]; total: number }

/** A message as the search gives it. */
export interface FoundMessage extends Pick<
  ChannelMessage,
  'islandChannelId' | 'type' | 'content' | 'resourceJson' | 'cardJson' | 'mentionUsers' | 'mentionChannels'
> {
  ids: string
  islandId: number
  channelName: string
  author: UserBrief & NameColor
  createTimeMs: number
}

/** A post as the search gives it. */
export interface FoundArticle {
  ids: string
  islandId: number
  channelId: number
  title?: string
  content?: string
  /** JSON text of its pictures. */
  imageJsonList?: string
  author: UserBrief & NameColor
  createTimeMs: number
  likeNum?: number
  commentNum?: number
}

export const multiSearchIsland = (
  { islandId, keyword }: InIsland & { keyword: string },
  options?: RequestOptions,
) =>
  gatewayClient.post<{
    userRes: Found<IslandMember>
    articleRes: Found<FoundArticle>
    messageRes: Found<FoundMessage>
  }>('/g/v1/island/multi/search', { islandId, keyword }, options)

type Search = InIsland & TokenPage & { channelId?: Id; keyword: string }

export const searchArticles = ({ size = 20, ...fields }: Search & { sortType?: number }) =>
  gatewayClient.post<TokenList<FoundArticle> & { total: number }>('/g/v1/article/search', { ...fields, size })
export const searchMessages = ({ size = 20, ...fields }: Search & { messageType?: number }) =>
  gatewayClient.post<TokenList<FoundMessage> & { total: number }>('/g/v1/message/search', { ...fields, size })
export const searchArticlesByTitle = (fields: InIsland & NumberedPage & { keyword: string }) =>
  gatewayClient.post<{ list: { id: string; title: string; url: string; createMs: number }[] }>(
    '/g/v1/article/search/by/title',
    fields,
  )
