import { CHAT_MSG_TYPE } from '../api'
import { bus } from '../bus'
import { savedSettings } from '../storage'
import { store } from '../store'
import type { ChatMessage, Conversation } from '../types'

/** The private conversation that is open, 0 when none is. */
export const chat$ = { currentConversationId: 0 }

const storedList = () => savedSettings.getChatList() ?? []

/** Recounts the unread mark of the private-chat entry. */
export function updateChatTabRedDot$(list = storedList()): void {
  if (!store.state.user.user.uid) return
  const total = list.reduce((sum, { countUnread }) => sum + (countUnread || 0), 0)
  store.commit('UPDATE_CHAT_UNREAD_COUNT', total)
}

export function loadConversationListFromLocalStorage$(): Conversation[] {
  const list = storedList()
  updateChatTabRedDot$(list)
  return list
}

export function getChatListAndConversation$(conversationId: number) {
  const chatList = storedList()
  const index = chatList.findIndex((known) => known.conversationId === conversationId)
  return { chatList, conversation: chatList[index], index }
}

/** What the list shows of a message; a kind without a preview leaves the old one. */
function previewOf({ chatMsgType, content, resourceInfo }: ChatMessage): string | undefined {
  switch (chatMsgType) {
    case CHAT_MSG_TYPE.text:
      return content ?? ''
    case CHAT_MSG_TYPE.pic:
      return resourceInfo?.useType === 1 ? '[表情]' : '[图片]'
    case CHAT_MSG_TYPE.audio:
      return '[语音]'
    case CHAT_MSG_TYPE.video:
      return '[视频]'
    default:
      return undefined
  }
}

const otherPerson = (message: ChatMessage, isOwn: boolean) =>
  isOwn
    ? {
        toUid: message.toUid,
        nickName: message.toNickName ?? '',
        avatarUrl: message.toAvatarUrl ?? '',
        usingNftAvatar: message.toUsingNftAvatar,
      }
    : {
        toUid: message.senderUid,
        nickName: message.senderNickname ?? '',
        avatarUrl: message.senderAvatarUrl ?? '',
        usingNftAvatar: message.senderUsingNftAvatar,
      }

/** Announces a new private message and moves its conversation to the top of the stored list. */
export function newChatMessageArrived$(message?: ChatMessage): void {
  if (!message) return
  const isOwn = message.senderUid === store.state.user.user.uid
  if (isOwn) message.isSelf = true
  bus.$emit('CHAT_MESSAGE', message)

  const { conversationId = 0 } = message
  const { chatList, conversation: known, index } = getChatListAndConversation$(conversationId)
  const isOpen = conversationId === chat$.currentConversationId
  const conversation: Conversation = {
    ...known,
    conversationId,
    countUnread: isOpen ? 0 : (known?.countUnread || 0) + (isOwn ? 0 : 1),
    ...otherPerson(message, isOwn),
    lastUpdateTime: message.createTime,
    latestMessageId: message.id,
    content: previewOf(message) ?? known?.content,
  }
  if (known) chatList.splice(index, 1)
  chatList.unshift(conversation)
  bus.$emit('CONVERSATION_MESSAGE', conversation)
  savedSettings.setChatList(chatList)
  updateChatTabRedDot$(chatList)
}

export function clearConversationUnreadCount$(conversationId: number): void {
  const { chatList, conversation } = getChatListAndConversation$(conversationId)
  if (conversation && conversation.countUnread > 0) {
    conversation.countUnread = 0
    savedSettings.setChatList(chatList)
    bus.$emit('CONVERSATION_MESSAGE', conversation)
  }
  updateChatTabRedDot$(chatList)
}

export function enterConversation$(conversationId: number): void {
  chat$.currentConversationId = conversationId
  clearConversationUnreadCount$(conversationId)
}

export function leaveConversation$(): void {
  chat$.currentConversationId = 0
}

export function deleteChatInfo$(conversationId: number): void {
  const { chatList, index } = getChatListAndConversation$(conversationId)
  if (index < 0) return
  chatList.splice(index, 1)
  savedSettings.setChatList(chatList)
}
