import { CHAT_ITEM, CHAT_MESSAGE, STATUS } from '../codes'
import { refuse, type Endpoints } from '../http'
import { briefRecord, chatRecord } from '../records'
import type { Account, ChatMessage, Conversation } from '../types'
import type { World } from '../world'
import { mayStartChat } from './privacy'

const PREVIEW: Record<number, string> = {
  [CHAT_MESSAGE.picture]: '[图片]',
  [CHAT_MESSAGE.video]: '[视频]',
  [CHAT_MESSAGE.audio]: '[语音]',
}

const preview = ({ chatMsgType, content, resourceJson }: ChatMessage) => {
  const isSticker = resourceJson && (JSON.parse(resourceJson) as { useType?: number }).useType === 1
  return isSticker ? '[表情]' : (PREVIEW[chatMsgType] ?? content)
}

const otherSide = ({ uids }: Conversation, uid: number) => (uids[0] === uid ? uids[1] : uids[0])

const conversationsOf = (world: World, uid: number) =>
  [...world.conversations.values()]
    .filter(({ uids, messages }) => uids.includes(uid) && messages.length > 0)
    .sort((a, b) => (b.messages.at(-1)?.createTime ?? 0) - (a.messages.at(-1)?.createTime ?? 0))

function conversationRecord(world: World, conversation: Conversation, uid: number) {
  const toUid = otherSide(conversation, uid)
  const other = world.accounts.get(toUid)
  const latest = conversation.messages.at(-1)
  const read = conversation.reads.get(uid) ?? 0
  return {
    conversationId: conversation.id,
    toUid,
    nickName: other?.nickName ?? '已注销用户',
    avatarUrl: other?.avatarUrl ?? '',
    usingNftAvatar: 0,
    countUnread: conversation.messages.filter((one) => one.senderUid !== uid && one.createTime > read).length,
    lastUpdateTime: latest?.createTime ?? 0,
    latestMessageId: latest?.id ?? '',
    content: latest ? preview(latest) : '',
  }
}

function ownConversation(world: World, user: Account, id: string | undefined) {
  const conversation = world.conversations.get(Number(id))
  return conversation?.uids.includes(user.uid) ? conversation : refuse(STATUS.refused, '会话不存在')
}

export const chat: Endpoints = {
  '/message/conversationId'({ fields, user, world }) {
    const other = world.accounts.get(Number(fields.otherUid))
    if (!other || other === user) refuse(STATUS.refused, '无法与该用户聊天')
    const { nickName, avatarUrl, usingNftAvatar, bot } = briefRecord(other)
    const conversationId = world.conversation(user.uid, other.uid).id
    return { conversationId, otherNickName: nickName, otherAvatarUrl: avatarUrl, usingNftAvatar, bot }
  },
  '/message/v2/conversations'({ fields, user, world }) {
    const since = Number(fields.lastTimestamp) || 0
    const own = conversationsOf(world, user.uid)
    return {
      list: own
        .map((conversation) => conversationRecord(world, conversation, user.uid))
        .filter(({ lastUpdateTime }) => lastUpdateTime > since),
      readList: own.map(({ id, reads }) => ({
        conversationId: id,
        lastUpdateTime: reads.get(user.uid) ?? 0,
      })),
    }
  },
  '/message/v2/messages'({ fields, user, world }) {
    const { id, messages } = ownConversation(world, user, fields.conversationId)
    const size = Number(fields.size) || 20
    const before = Number(fields.before)
      ? messages.findIndex((one) => one.id === fields.before)
      : messages.length
    const after = Number(fields.after) ? messages.findIndex((one) => one.id === fields.after) : -1
    const list =
      after >= 0
        ? messages.slice(after + 1, after + 1 + size)
        : messages.slice(Math.max(0, before - size), Math.max(0, before))
    return { list: list.map((message) => chatRecord(world, id, message)) }
  },
  '/message/sendV2'({ fields, user, world, publish }) {
    const other = world.accounts.get(Number(fields.toUid))
    if (!other || other === user) refuse(STATUS.refused, '无法与该用户聊天')
    if (other.blocked.includes(user.uid)) refuse(STATUS.chatRefused, '对方已将你拉黑，无法发送私信')
    const conversation = world.conversation(user.uid, other.uid)
    const isNew = conversation.messages.length === 0
    if (isNew && !mayStartChat(world, user, other)) {
      refuse(STATUS.chatRefused, '对方只允许特定群成员发起私信聊天')
    }
    const sent = conversation.messages.findLast(
      ({ tk, senderUid }) => tk === fields.tk && senderUid === user.uid,
    )
    if (sent) return { chatMsg: chatRecord(world, conversation.id, sent) }
    if (!fields.content && !fields.resourceJson) refuse(STATUS.refused, '不能发送空消息')
    const id = world.nextId()
    const message: ChatMessage = {
      id,
      tk: fields.tk ?? `service-${id}`,
      senderUid: user.uid,
      toUid: other.uid,
      chatMsgType: Number(fields.chatMsgType) || CHAT_MESSAGE.text,
      content: fields.content ?? '',
      resourceJson: fields.resourceJson ?? '',
      createTime: Date.now(),
    }
    conversation.messages.push(message)
    const record = chatRecord(world, conversation.id, message)
    for (const uid of conversation.uids) publish.chat(uid, CHAT_ITEM.chat, record)
    return { chatMsg: record }
  },
  '/message/v2/sync-conversation-read'({ fields, user, world, publish }) {
    const { id, reads } = ownConversation(world, user, fields.conversationId)
    reads.set(user.uid, Number(fields.lastTimestamp) || Date.now())
    publish.chat(user.uid, CHAT_ITEM.read, { conversationId: id })
  },
  '/message/v2/recall-message'({ fields, user, world, publish }) {
    for (const conversation of conversationsOf(world, user.uid)) {
      const message = conversation.messages.find(({ id }) => id === fields.messageId)
      if (!message) continue
      if (message.senderUid !== user.uid) refuse(STATUS.noPermission, '只能撤回自己的消息')
      conversation.messages = conversation.messages.filter((one) => one !== message)
      const recall = { conversationId: conversation.id, messageId: message.id, id: message.id }
      for (const uid of conversation.uids) publish.chat(uid, CHAT_ITEM.recall, recall)
      return
    }
    refuse(STATUS.refused, '消息不存在')
  },
}
