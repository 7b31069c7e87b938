import { SHARE_TYPE } from '@/core/constants'

/** Where a share goes. */
export const SHARE_CLIENT_TYPE = {
  KIVO_CHAT: 'kivo_chat',
  KIVO_ISLAND: 'kivo_island',
  THIRD_WECHAT: 'web_wechat',
  THIRD_QQ: 'web_qq',
  THIRD_COPY: 'web_copy',
} as const

export interface Shared {
  /** A `SHARE_TYPE`. */
  type?: string
  copyLink?: string
  islandTitle?: string
  channelTitle?: string
  /** Who invites; empty for a signed-out user. */
  inviter?: string
  articleTitle?: string
  articleIslandTitle?: string
  articleUser?: string
}

/** What a share says; of a copied link only the link. */
export function formatShareStr(client: string, shared: Shared): string {
  const { copyLink = '', islandTitle, channelTitle, inviter, articleTitle, articleUser } = shared
  if (client === SHARE_CLIENT_TYPE.THIRD_COPY) return copyLink
  const source = shared.articleIslandTitle || islandTitle
  const texts: Record<string, string> = {
    [SHARE_TYPE.ARTICLE]: `【${articleTitle}】- ${articleUser} ${copyLink} 来源：Kivo - ${source}`,
    [SHARE_TYPE.CHANNEL]: `${inviter} 邀请你加入频道 ${channelTitle} ${copyLink} 来源：Kivo - ${islandTitle}`,
    [SHARE_TYPE.ISLAND]: `${inviter} 邀请你加入Kivo群 ${islandTitle} ${copyLink}`,
  }
  return texts[shared.type ?? SHARE_TYPE.ISLAND] ?? ''
}

export function shareTitle({ type = SHARE_TYPE.ISLAND, channelTitle, islandTitle }: Shared): string {
  const titles: Record<string, string> = {
    [SHARE_TYPE.ARTICLE]: '分享帖子',
    [SHARE_TYPE.CHANNEL]: `邀请朋友加入 ${channelTitle} 频道`,
    [SHARE_TYPE.ISLAND]: `邀请朋友加入 ${islandTitle}超级群`,
  }
  return titles[type] ?? '分享'
}

/** The page that streaming programs embed for an island. */
export const widgetAddress = (host: string, islandId: number | string = '', islandTitle = '') =>
  `${host}widget?iid=${encodeURIComponent(islandId)}&iname=${encodeURIComponent(islandTitle)}`
