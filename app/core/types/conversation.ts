import type { ResourceInfo } from './message'

/** One entry of the private conversation list. */
export interface Conversation {
  conversationId: number
  countUnread: number
  toUid: number
  nickName: string
  avatarUrl: string
  usingNftAvatar?: number | boolean
  lastUpdateTime: number
  latestMessageId?: string | number
  content?: string
  userOnlineState?: number
  userOnlineDevice?: number
  islandId?: number
}

export interface ChatMessage {
  id: string | number
  conversationId: number
  senderUid: number
  toUid: number
  chatMsgType: number
  content?: string
  resourceInfo?: ResourceInfo
  createTime: number
  senderNickname?: string
  senderAvatarUrl?: string
  senderUsingNftAvatar?: number | boolean
  toNickName?: string
  toAvatarUrl?: string
  toUsingNftAvatar?: number | boolean
  isSelf?: boolean
}
