import { apiClient } from '../requests/http'
import type { Replies } from '../requests/replies'
import type { ChatMessage, Conversation, Flag } from '../types'
import type { Id, InIsland } from './common'

/** The `chatMsgType` of a private message. */
export const CHAT_MSG_TYPE = { text: 1, pic: 2, video: 3, audio: 4, system: 5 } as const
/** The kind of a private message's resource; numbered unlike the message types. */
export const CHAT_RESOURCE_TYPE = { pic: 1, audio: 2, video: 3 } as const

export const sendChatMessage = ({
  content = '',
  chatMsgType = CHAT_MSG_TYPE.text,
  toUid = 0,
  resourceJson = '',
  ...fields
}: {
  content?: string
  chatMsgType?: number
  toUid?: Id
  resourceJson?: string
  tk?: string
  islandId?: Id
}) =>
  apiClient.post<Replies['/message/sendV2']>(
    '/message/sendV2',
    { content, chatMsgType, toUid, resourceJson, ...fields },
    { allowToastCode: [-15014] },
  )

export const fetchConversationId = (fields: { otherUid: Id; islandId?: Id }) =>
  apiClient.post<{
    conversationId: number
    otherNickName: string
    otherAvatarUrl: string
    usingNftAvatar?: Flag
    bot?: Flag
  }>('/message/conversationId', fields)

/** The conversations that changed since a time in milliseconds, with their read marks. */
export const getConversations = (fields: { lastTimestamp?: number }) =>
  apiClient.post<{
    list: Conversation[]
    readList?: { conversationId: number; lastUpdateTime: number }[]
  }>('/message/v2/conversations', fields)
export const getChatMessages = (fields: { conversationId: Id; before?: Id; after?: Id; size?: number }) =>
  apiClient.post<{ list: ChatMessage[] }>('/message/v2/messages', fields)
export const syncConversationRead = (fields: { conversationId: Id; lastTimestamp: number }) =>
  apiClient.post('/message/v2/sync-conversation-read', fields)
export const recallChatMessage = (fields: { messageId: Id }) =>
  apiClient.post('/message/v2/recall-message', fields)

// Who may be written to privately from an island.
export const getIslandChatSettingList = (fields: InIsland) =>
  apiClient.post<{ open: number; roleIdList: number[]; memberUidList: number[] }>(
    '/island/v4/chat/setting/list',
    fields,
  )
export const createIslandChatSetting = (fields: InIsland & { memberUid?: Id; roleId?: Id; open?: number }) =>
  apiClient.post('/island/v4/chat/setting/create', fields)
export const deleteIslandChatSetting = (fields: InIsland & { roleId?: Id; memberUid?: Id }) =>
  apiClient.post('/island/v4/chat/setting/delete', fields)

// Who may write to the user.
export const getAccountChatSettingList = () =>
  apiClient.post<{ open: number; islandIdList: number[] }>('/account/chat/setting/list')
export const createAccountChatSetting = (fields: { islandId?: Id; open?: number }) =>
  apiClient.post('/account/chat/setting/create', fields)
export const deleteAccountChatSetting = (fields: InIsland) =>
  apiClient.post('/account/chat/setting/delete', fields)
