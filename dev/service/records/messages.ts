import type { ChannelMessage } from '../../../app/core/types'
import type { Channel, ChatMessage, Island, Message, Resource } from '../types'
import type { World } from '../world'
import { facesIn, flag } from './people'

const idsIn = (content: string, token: RegExp) => [
  ...new Set([...content.matchAll(token)].map((match) => Number(match[1]))),
]

/** Whom and what a text of version 4 mentions. */
function mentions(world: World, island: Island, content: string) {
  const uids = idsIn(content, /<@!(\d+)>/g)
  const roleIds = idsIn(content, /<@&(\d+)>/g)
  const channelIds = idsIn(content, /<#(\d+)>/g)
  return {
    mentionAll: flag(content.includes('<@all>')),
    mentionOnline: flag(content.includes('<@online>')),
    mentionUids: uids.join(),
    mentionRoleIds: roleIds.join(),
    mentionUsers: uids.map((uid) => facesIn(world, island, uid)),
    mentionRoles: island.roles
      .filter(({ id }) => roleIds.includes(id))
      .map(({ id, title, color, fancyColor }) => ({ id, title, color, fancyColor })),
    mentionChannels: island.channels
      .filter(({ id }) => channelIds.includes(id))
      .map(({ id, title, type }) => ({ id, title, type, islandId: island.id })),
  }
}

/** A channel message; without a viewer it is the copy that goes to everybody. */
export function messageRecord(
  world: World,
  island: Island,
  channel: Channel,
  message: Message,
  viewerUid = 0,
): ChannelMessage & { ids: string } {
  const referenced = channel.messages.find(({ ids }) => ids === message.referencedIds)
  return {
    ids: message.ids,
    id: Number(message.ids),
    tk: message.tk,
    type: message.type,
    content: message.content,
    ver: message.ver,
    mentionTargetsJson: message.mentionTargetsJson,
    hashtagJson: message.hashtagJson,
    ...mentions(world, island, message.content),
    ...facesIn(world, island, message.uid),
    member: flag(island.members.has(message.uid)),
    resourceJson: message.resourceJson,
    referencedMessageId: Number(message.referencedIds),
    referencedMessageIds: message.referencedIds,
    referencedMessage: referenced
      ? messageRecord(world, island, channel, { ...referenced, referencedIds: '0' }, viewerUid)
      : null,
    islandId: island.id,
    islandChannelId: channel.id,
    channelId: channel.id,
    createTime: message.createTime,
    lastUpdateTime: message.createTime,
    status: message.edited ? 2 : 1,
    edited: flag(message.edited),
    violation: 0,
    topStatus: flag(channel.pins.includes(message.ids)),
    cmtReaction: {
      reactionList: [...message.reactions].map(([reaction, uids]) => ({
        reaction,
        count: uids.length,
        hasClick: uids.includes(viewerUid),
      })),
    },
    giftCountList: [...message.gifts].map(([giftId, giftCount]) => ({
      giftId,
      giftCount,
      targetId: Number(message.ids),
    })),
    canGifts: island.giftsOpen && message.uid !== viewerUid,
    relatedType: 0,
    relatedContent: '',
    relatedImageUrl: '',
    relatedJumpUrl: '',
    relatedSource: '',
    relatedIconUrl: '',
    ...message.extra,
  }
}

export function chatRecord(world: World, conversationId: number, message: ChatMessage) {
  const sender = world.accounts.get(message.senderUid)
  const receiver = world.accounts.get(message.toUid)
  return {
    ...message,
    conversationId,
    type: 1,
    resourceInfo: message.resourceJson ? (JSON.parse(message.resourceJson) as Resource) : undefined,
    senderNickname: sender?.nickName ?? '',
    senderAvatarUrl: sender?.avatarUrl ?? '',
    senderUsingNftAvatar: 0,
    senderBot: flag(sender?.bot),
    toNickName: receiver?.nickName ?? '',
    toAvatarUrl: receiver?.avatarUrl ?? '',
    toUsingNftAvatar: 0,
  }
}
