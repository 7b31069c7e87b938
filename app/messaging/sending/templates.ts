import dayjs from 'dayjs'
import { ISLAND_CMT_TYPE } from '@/core/api'
import type { ChannelMessage, ChatMessage } from '@/core/types'
import { createUUID } from '@/core/utils/ids'

/** The local copy of a channel message that the service has not accepted yet. */
export interface ChannelTemplate extends ChannelMessage {
  tk: string
  template: true
  width: number | ''
  height: number | ''
  videoUrl: string
  /** "MM-DD HH:mm" */
  time: string
  fold: number
  isFirstNew: number
}

/** The local copy of a private message that the service has not accepted yet. */
export interface ChatTemplate extends ChatMessage {
  tk: string
  template: true
}

/** What a caller says about a channel message; the rest of the local copy follows from it. */
export type OutgoingChannelMessage = Partial<Omit<ChannelTemplate, 'template'>> &
  Pick<ChannelMessage, 'uid' | 'nickName' | 'avatarUrl' | 'islandId'>

export type OutgoingChatMessage = Partial<ChatMessage> &
  Pick<ChatMessage, 'senderUid' | 'toUid' | 'chatMsgType'> & { islandId?: number | string }

const toJson = (value: object | undefined) => (value ? JSON.stringify(value) : undefined)

export function buildChannelMessageTemplate(message: OutgoingChannelMessage): ChannelTemplate {
  const createTime = message.createTime ?? Date.now()
  return {
    type: message.type ?? ISLAND_CMT_TYPE.text,
    content: message.content ?? '',
    ver: message.ver ?? 0,
    mentionTargetsJson: message.mentionTargetsJson ?? '[]',
    hashtagJson: message.hashtagJson,
    mentionUsers: message.mentionUsers,
    mentionRoles: message.mentionRoles,
    mentionChannels: message.mentionChannels,
    referencedMessageId: message.referencedMessageId ?? 0,
    referencedMessageIds: message.referencedMessageIds ?? '0',
    referencedMessage: message.referencedMessage ?? null,
    edited: 0,
    mentionAll: 0,
    mentionOnline: 0,

    uid: message.uid,
    nickName: message.nickName,
    avatarUrl: message.avatarUrl,
    color: message.color,
    fancyColor: message.fancyColor,
    usingNftAvatar: message.usingNftAvatar,
    auditNickName: message.auditNickName ?? null,
    auditAvatarUrl: message.auditAvatarUrl ?? null,
    useGroupNickName: message.useGroupNickName ?? 0,
    level: message.level ?? 0,

    width: message.width ?? '',
    height: message.height ?? '',
    videoUrl: message.videoUrl ?? '',
    resourceInfo: message.resourceInfo,
    resourceJson: toJson(message.resourceInfo) ?? message.resourceJson ?? '',
    localFile: message.localFile,

    islandId: message.islandId,
    islandChannelId: message.channelId ?? message.islandChannelId ?? 0,
    createTime,
    lastUpdateTime: createTime,
    time: dayjs(createTime).format('MM-DD HH:mm'),
    status: 1,
    tk: message.tk ?? createUUID(),
    relatedType: 0,
    relatedImageUrl: '',
    relatedContent: '',
    relatedJumpUrl: '',
    relatedSource: '',
    relatedIconUrl: '',
    topStatus: 0,
    fold: 0,
    isFirstNew: 0,
    template: true,
    canGifts: false,
  }
}

export const buildChatMessageTemplate = (message: OutgoingChatMessage): ChatTemplate => ({
  chatMsgType: message.chatMsgType,
  senderUid: message.senderUid,
  senderAvatarUrl: message.senderAvatarUrl,
  senderNickname: message.senderNickname,
  senderAuditNickName: message.senderAuditNickName,
  senderAuditAvatarUrl: message.senderAuditAvatarUrl,
  senderUsingNftAvatar: message.senderUsingNftAvatar,
  toUid: message.toUid,
  content: message.content,
  resourceInfo: message.resourceInfo,
  resourceJson: toJson(message.resourceInfo),
  localFile: message.localFile,
  isSelf: true,
  createTime: message.createTime ?? Date.now(),
  tk: message.tk ?? createUUID(),
  template: true,
})
