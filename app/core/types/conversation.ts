import type { LocalFile, ResourceInfo } from './message'
import type { Flag } from './user'

/** One entry of the private conversation list. */
export interface Conversation {
  conversationId: number
  countUnread: number
  /** The other user, with name and picture. */
  toUid: number
  nickName: string
  avatarUrl: string
  usingNftAvatar?: Flag
  bot?: Flag
  /** Milliseconds. */
  lastUpdateTime: number
  latestMessageId?: string | number
  /** Preview of the latest message. */
  content?: string
  userOnlineState?: number
  userOnlineDevice?: number
  /** The island from which the conversation was opened. */
  islandId?: number | string
}

/** A private message. */
export interface ChatMessage {
  /** A local copy has none. */
  id?: string | number
  tk?: string
  conversationId?: number
  senderUid: number
  toUid: number
  /** A `CHAT_MSG_TYPE` value. */
  chatMsgType: number
  /** An `ISLAND_CMT_TYPE` value; only notices tell themselves apart by it. */
  type?: number
  content?: string
  resourceInfo?: ResourceInfo
  resourceJson?: string
  /** Milliseconds. */
  createTime: number
  senderNickname?: string
  senderAvatarUrl?: string
  senderAuditNickName?: string | null
  senderAuditAvatarUrl?: string | null
  senderUsingNftAvatar?: Flag
  senderBot?: Flag
  toNickName?: string
  toAvatarUrl?: string
  toUsingNftAvatar?: Flag
  /** `content` is markup. */
  systemNotice?: { content: string }

  // Client marks.
  isSelf?: boolean
  template?: boolean
  localFile?: LocalFile
}
