import { GATEWAY_API_HOST } from '../constants'
import { createHttpClient, type RequestOptions } from '../http'
import type { Article, ChannelMessage, Flag, IslandMember, NameColor, OnlineState, UserBrief } from '../types'
import type { Id, InChannel, InIsland, NumberedPage, TokenList, TokenPage } from './common'

/** The client of the host that holds the service's newer endpoints. */
export const gatewayClient = createHttpClient(GATEWAY_API_HOST)

// Publishing posts.
type PostFields = InChannel & {
  mentionTargetsJson?: string
  hashtagJson?: string
  imageListJson?: string
  creationType?: number
  copyright?: string
  originalLink?: string
  editorVer?: number | string
  checkContent?: Flag
}

/** Its caller shows every failure itself. */
export const publishArticle = (
  fields: PostFields & { articleId?: Id; title?: string; textContent?: string; richContent?: string },
) => gatewayClient.post<{ article: Article }>('/g/v1/article/publish', fields, { allowToastCode: [] })
/** Publishes one post for each row of the channel's data table. */
export const batchPublishArticles = (
  fields: PostFields & { templateText?: string; templateTitle?: string },
) => gatewayClient.post('/g/v1/article/batch/publish', fields)
/** Brings the posts up to date with the table (0) or with the template (1). */
export const batchUpdateArticles = (fields: InChannel & { forceUpdateAll: 0 | 1 }) =>
  gatewayClient.post<{ message?: string } | null>('/g/v1/article/batch/update', fields)
/** The number of changed rows, and the seconds until the template may be applied again. */
export const getBatchDifferenceInfo = (fields: InChannel) =>
  gatewayClient.post<{ affectTotalNum: number; updateAllRemainTs: number }>(
    '/g/v1/article/batch/difference/info',
    fields,
  )

/** `imgUrls` is the JSON text of a list of addresses. */
export const addImageWatermark = (fields: InChannel & { imgUrls: string; markText: string }) =>
  gatewayClient.post<{ imgUrls: string[] }>('/g/v1/article/img/watermark', fields)
/** Copies outside pictures to the service; the reply maps each address to its copy. */
export const crabArticleImages = (fields: InChannel & { imgUrls: string }) =>
  gatewayClient.post<{ imgUrls: Record<string, string> }>('/g/v1/article/img/crab', fields)

// Resource channels.
export interface ResourceSearchConfig {
  filterList?: { groupName: string; indexListKey: string; valueList: string[] }[]
  orderList?: { index: string; sort: number | string; value: string }[]
}

export interface ResourceTableColumn {
  colKey: string
  name: string
  [detail: string]: unknown
}

export const getResourceSearchConfig = (fields: InChannel) =>
  gatewayClient.post<{ config?: ResourceSearchConfig }>('/g/v1/article/res/search/config', fields)
export const getResourceTableColumns = (fields: InChannel & { tableId: Id }) =>
  gatewayClient.post<{ columnList: ResourceTableColumn[]; orderJsonStr?: string; filterJsonStr?: string }>(
    '/g/v1/article/res/table/columns',
    fields,
  )
export const publishResourceChannelConfig = (
  fields: InChannel & { tableId?: Id; templateId?: Id; filterConfigJson?: string; orderConfigJson?: string },
) => gatewayClient.post('/g/v1/island/res/channel/conf/publish', fields)
export const searchExcelRows = (fields: InIsland & { channelId?: Id; tableId: Id; keyword?: string }) =>
  gatewayClient.post<{ dataList: Record<string, string>[] }>('/g/v1/article/search/excel/rows', fields)
/** The ids of the rows that match. */
export const searchTableById = (
  { islandId, tableId, keyword }: InIsland & { tableId: Id; keyword?: string },
  options?: RequestOptions,
) =>
  gatewayClient.post<{ valueList: string[] }>(
    '/g/v1/article/table/search/ID',
    { islandId, tableId, keyword },
    options,
  )

// Searching an island.
type Found<T> = { list: T[]; total: number }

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

export const multiSearchIsland = (
  { islandId, keyword }: InIsland & { keyword: string },
  options?: RequestOptions,
) =>
  gatewayClient.post<{
    userRes: Found<IslandMember>
    articleRes: Found<Article>
    messageRes: Found<FoundMessage>
  }>('/g/v1/island/multi/search', { islandId, keyword }, options)

type Search = InIsland & TokenPage & { channelId?: Id; keyword: string }

export const searchArticles = ({ size = 20, ...fields }: Search & { sortType?: number }) =>
  gatewayClient.post<TokenList<Article> & { total: number }>('/g/v1/article/search', { ...fields, size })
export const searchMessages = ({ size = 20, ...fields }: Search & { messageType?: number }) =>
  gatewayClient.post<TokenList<FoundMessage> & { total: number }>('/g/v1/message/search', { ...fields, size })
export const searchArticlesByTitle = (fields: InIsland & NumberedPage & { keyword: string }) =>
  gatewayClient.post<{ list: { id: string; title: string; url: string; createMs: number }[] }>(
    '/g/v1/article/search/by/title',
    fields,
  )

// Members.
export interface MemberCounter {
  memberCount: number
  onlineMemberCount: number
  levelsOnlineCount?: { maxLevel: number; onlineMemberCount: number }[]
}

/** The members in display order; the first page also counts them. */
export const listIslandMembers = (fields: InIsland & TokenPage) =>
  gatewayClient.post<TokenList<IslandMember> & { counter?: MemberCounter }>(
    '/g/v1/island/web/members',
    fields,
  )
export const listIslandMembersByRole = (fields: InIsland & TokenPage & { roleId: Id }) =>
  gatewayClient.post<TokenList<IslandMember> & { counter?: MemberCounter }>(
    '/g/v1/island/web/members/by/role',
    fields,
  )
/** `searchType` is 1 for muted members, 2 for banned users. */
export const searchPunishmentMembers = (
  fields: InIsland & TokenPage & { searchType: 1 | 2; keyword?: string },
) =>
  gatewayClient.post<TokenList<UserBrief & { punishExpireTimeMs?: number }>>(
    '/g/v1/island/punishment/member/search',
    fields,
  )

// Invitations.
export interface InviteInfo extends UserBrief {
  nickNameColor?: string
  nickNameFancyColor?: string
  joinText?: string
  inviteUserNum?: number
}

/** The user's own place among those who invite, with the link and code to hand out. */
export const getUserInviteInfo = (fields: InIsland) =>
  gatewayClient.post<{ info: InviteInfo; inviteCode?: string; inviteQRCodeText?: string }>(
    '/g/v1/island/user/invite/info',
    fields,
  )
export const getInviteSettingInfo = (fields: InIsland) =>
  gatewayClient.post<{
    /** An `INVITE_SWITCH_OP` value. */
    openStatus: number
    /** Who invited the user. */
    inviteByNickName?: string
    /** How long the user may still enter an invite code. */
    remainSubmitCodeSecond?: number
  }>('/g/v1/island/invite/setting/info', fields)
export const submitInviteCode = (fields: InIsland & { inviteCode: string }) =>
  gatewayClient.post<{ success: boolean; inviteByNickName?: string }>(
    '/g/v1/island/user/submit/invite/code',
    fields,
  )
/** `op` is an `INVITE_SWITCH_OP` value. */
export const operateInviteSetting = (fields: InIsland & { op: number }) =>
  gatewayClient.post('/g/v1/island/invite/setting/op', fields)
export const resetInviteHistory = (fields: InIsland) =>
  gatewayClient.post('/g/v1/island/invite/history/reset', fields)
/** The ranking (`queryUid` 0), or the members whom a user invited. */
export const getInviteHistoryList = ({ size = 20, ...fields }: InIsland & TokenPage & { queryUid?: Id }) =>
  gatewayClient.post<TokenList<InviteInfo>>('/g/v1/island/invite/history/list', { ...fields, size })
export const exportInviteHistory = (fields: InIsland) =>
  gatewayClient.post<{ excelUrl: string }>('/g/v1/island/invite/history/export', fields)

// The user's status and what others see of it.
/** `targetUids` is joined by ",". */
export const getUserOnlineState = (fields: { targetUids: string }) =>
  gatewayClient.post<OnlineState[]>('/g/v1/user/online/state', fields)
/** `status` is an `ONLINE_STATUS` value. */
export const setOnlineStatus = (fields: { status: number }) =>
  gatewayClient.post('/g/v1/user/setting/onlineStatus', fields)
/** 1 is shown, 2 hidden. */
type ShowInfo = { showPlayingGame: number; showVoiceChannel: number }
export const queryShowInfoSetting = () => gatewayClient.post<ShowInfo>('/g/v1/user/setting/showInfo/query')
export const saveShowInfoSetting = (fields: Partial<ShowInfo>) =>
  gatewayClient.post('/g/v1/user/setting/showInfo/save', fields)
/** `playedTotalTime` is in milliseconds. */
export const getPlayedGameList = (fields: { targetUid: Id }) =>
  gatewayClient.post<{
    list: { gameId: number; gameIcon?: string; gameTitleCN: string; playedTotalTime: number }[]
  }>('/g/v1/user/played/game/list', fields)

/** Which parts of the service the island may use. */
export const getIslandFunctionWhitelist = ({ islandId }: InIsland, options?: RequestOptions) =>
  gatewayClient.post<{
    editResChannel?: boolean
    editResChannelJs?: boolean
    editIslandHomePageTemplate?: boolean
  }>('/g/v1/island/function/white', { islandId }, options)

/**
 * Tells a bot what a user did with its card. `msgType` is 1 in a channel, 2 in private chat; `interactType` 1 an
 * action, 2 the data of a form, 3 a choice of a list; `body` is JSON text.
 */
export const interactCardMessage = (fields: {
  msgId: Id
  msgUid: Id
  islandId?: Id
  channelId?: Id
  msgType: 1 | 2
  interactType: 1 | 2 | 3
  body: string
}) => gatewayClient.post('/g/v1/message/card/interact', fields)

/** Where the instant-messaging client connects. */
export const getImConfig = () => gatewayClient.post<{ host: string; token: string }>('g/v1/im/config')
