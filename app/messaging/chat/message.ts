import { CHAT_MSG_TYPE, ISLAND_CMT_TYPE } from '@/core/api'
import type { ChannelMessage, ChatMessage } from '@/core/types'
import type { ViewMessage } from '../item'

/** The box into which the pictures and videos of a private chat are fitted. */
export const CHAT_IMAGE_BOX = { width: 200, height: 260 } as const

const TYPES: Record<number, number> = {
  [CHAT_MSG_TYPE.pic]: ISLAND_CMT_TYPE.pic,
  [CHAT_MSG_TYPE.video]: ISLAND_CMT_TYPE.video,
}

type Listed = { chat: ChatMessage }

/** A private message in the form that the list of messages holds, with the message itself beside it. */
export const toListed = (chat: ChatMessage): ChannelMessage & Listed => ({
  chat,
  ids: chat.id ? String(chat.id) : undefined,
  tk: chat.tk,
  template: chat.template,
  type: TYPES[chat.chatMsgType] ?? ISLAND_CMT_TYPE.text,
  content: chat.chatMsgType === CHAT_MSG_TYPE.audio ? '[语音]' : (chat.content ?? ''),
  resourceInfo: chat.resourceInfo,
  resourceJson: chat.resourceJson,
  createTime: chat.createTime,
  islandId: 0,
  islandChannelId: 0,
  uid: chat.senderUid,
  nickName: chat.senderNickname ?? '',
  avatarUrl: chat.senderAvatarUrl ?? '',
  auditNickName: chat.senderAuditNickName,
  auditAvatarUrl: chat.senderAuditAvatarUrl,
  usingNftAvatar: chat.senderUsingNftAvatar,
  bot: chat.senderBot,
})

export const chatOf = (item: ViewMessage) => (item as ViewMessage & Listed).chat
