import { CHAT_MSG_TYPE, ISLAND_CMT_TYPE, sendChannelMessage, sendChatMessage } from '@/core/api'
import type { ChannelMessage, ChatMessage, LocalFile, ResourceInfo } from '@/core/types'
import {
  buildChannelMessageTemplate,
  buildChatMessageTemplate,
  type ChannelTemplate,
  type ChatTemplate,
  type OutgoingChannelMessage,
  type OutgoingChatMessage,
} from './templates'
import type { UnsentKey } from './unsent'

/** The kinds of conversation. */
export const MESSAGE_DATA_TYPE = { channel: 'channel', chat: 'chat', other: 'other' } as const

/** What each kind of conversation calls a message, its local copy and the service's reply. */
export interface MessageKinds {
  channel: {
    message: OutgoingChannelMessage
    template: ChannelTemplate
    reply: { message: ChannelMessage }
  }
  chat: { message: OutgoingChatMessage; template: ChatTemplate; reply: { chatMsg: ChatMessage } }
}
export type MessageKind = keyof MessageKinds

/** What the pipeline itself reads and changes of a message. */
export interface Sendable {
  tk?: string
  createTime?: number
  resourceInfo?: ResourceInfo
  resourceJson?: string
  videoUrl?: string
  localFile?: LocalFile
}
export type Template = Sendable & { tk: string; createTime: number }

interface KindOfMessage<Message, Copy, Reply> {
  build: (message: Message) => Copy
  isText: (message: Message | Copy) => boolean
  key: (template: Copy) => UnsentKey
  post: (template: Copy, message: Message) => Promise<Reply>
}

type Kinds = {
  [K in MessageKind]: KindOfMessage<
    MessageKinds[K]['message'],
    MessageKinds[K]['template'],
    MessageKinds[K]['reply']
  >
}

const kinds: Kinds = {
  channel: {
    build: buildChannelMessageTemplate,
    isText: ({ type }) => type === undefined || type === ISLAND_CMT_TYPE.text,
    key: ({ islandChannelId, uid, tk }) => ({ type: 'channel', relatedId: islandChannelId, uid, tk }),
    post: (template) => sendChannelMessage({ ...template, channelId: template.islandChannelId }),
  },
  chat: {
    build: buildChatMessageTemplate,
    isText: ({ chatMsgType }) => chatMsgType === CHAT_MSG_TYPE.text,
    key: ({ toUid, senderUid, tk }) => ({ type: 'chat', relatedId: toUid, uid: senderUid, tk }),
    post: ({ content, chatMsgType, toUid, resourceJson, tk }, { islandId }) =>
      sendChatMessage({ content, chatMsgType, toUid, resourceJson, tk, islandId }),
  },
}

/** The pipeline treats all kinds alike, so it sees only what they share. */
export const kindOf = (dataType: string) =>
  (kinds as unknown as Record<string, KindOfMessage<Sendable, Template, object> | undefined>)[dataType]
