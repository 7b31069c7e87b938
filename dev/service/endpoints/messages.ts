import { ITEM, MESSAGE, PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { channelFor } from '../lookup'
import { pageOf } from '../paging'
import { answerKeyword } from '../gadgets/points'
import { may, mayIn } from '../permissions'
import { facesIn, messageRecord, slowMode } from '../records'
import type { Account, Channel, Island, Message } from '../types'
import type { World } from '../world'
import { answerCommand } from './bots'

const MAX_LENGTH = 10_000

interface Place {
  island: Island
  channel: Channel
}

function findMessage(channel: Channel, ids: string | undefined) {
  return channel.messages.find((message) => message.ids === ids) ?? refuse(STATUS.refused, '该消息已被撤回')
}

/** The message that a path names without its channel. */
function placeOf({ params, world, user }: Call): Place & { message: Message } {
  const place = world.message(params.messageId ?? '') ?? refuse(STATUS.refused, '该消息已被撤回')
  const maySee = mayIn(place.island, place.channel, user.uid, PERMISSION.VIEW_CHANNEL)
  return maySee ? place : refuse(STATUS.noPermission, '没有权限')
}

/** Messages before, after or around one; without a bound the newest. */
function pageAround({ fields }: Call<Account | undefined>, { messages }: Channel) {
  const size = Number(fields.size) || 50
  const included = Number(fields.included) === 1 ? 1 : 0
  const bound = fields.before || fields.after || fields.around
  if (!bound || bound === '0') return messages.slice(-size)
  const index = messages.findIndex(({ ids }) => BigInt(ids) >= BigInt(bound))
  const place = index === -1 ? messages.length : index
  const isThere = messages[place]?.ids === bound
  if (fields.before) {
    const end = place + (isThere ? included : 0)
    return messages.slice(Math.max(0, end - size), end)
  }
  const start = fields.after
    ? place + (isThere ? 1 - included : 0)
    : Math.max(0, place - Math.floor(size / 2))
  return messages.slice(start, start + size)
}

const listIn = (text: unknown) => JSON.parse(String(text || '[]')) as (string | number)[]

/** What the island's speak rule has against a text. */
function forbiddenSpeech(island: Island, uid: number, content: string): string | undefined {
  const { link, shieldingWordState, shieldingWord, memberList, identityGroup } = island.speakRule ?? {}
  const roleIds = island.members.get(uid)?.roleIds ?? []
  const isExempt =
    may(island, uid, PERMISSION.ADMINISTRATOR) ||
    listIn(memberList).map(Number).includes(uid) ||
    listIn(identityGroup).some((id) => roleIds.includes(Number(id)))
  if (isExempt) return undefined
  if (Number(link) && /https?:\/\//.test(content)) return '本群禁止发送链接'
  const words = Number(shieldingWordState) ? listIn(shieldingWord).map((word) => String(word).trim()) : []
  return words.some((word) => word && content.includes(word)) ? '内容包含本群屏蔽词' : undefined
}

function checkSpeech({ fields, user }: Call, { island, channel }: Place) {
  const member = island.members.get(user.uid)
  if (!member) refuse(STATUS.silenced, '加入群后才能发言')
  if (member.mutedUntil > Date.now()) refuse(STATUS.silenced, '你已被禁言')
  if (slowMode(island, channel, user.uid).msgRateRemainingTime > 0)
    refuse(STATUS.tooFast, '发言过于频繁，请稍后再试')
  if ((fields.content ?? '').length > MAX_LENGTH) refuse(STATUS.refused, '消息过长')
  const problem = forbiddenSpeech(island, user.uid, fields.content ?? '')
  if (problem) refuse(STATUS.silenced, problem)
}

function post(call: Call, place: Place, fields: Partial<Message>) {
  const { user, world, publish, im } = call
  const { island, channel } = place
  checkSpeech(call, place)
  const message = world.addMessage(channel, { ...fields, uid: user.uid })
  channel.reads.set(user.uid, message.ids)
  publish.channel(island, channel, ITEM.chat, messageRecord(world, island, channel, message))
  im.redDot(island, channel, message)
  answerCommand(call, place, message)
  const answer = answerKeyword(world, island, channel.id, user.uid, message.content)
  const bot = [...island.members.keys()].find((uid) => world.accounts.get(uid)?.bot)
  if (answer && bot) {
    const reply = world.addMessage(channel, { uid: bot, content: answer })
    publish.channel(island, channel, ITEM.chat, messageRecord(world, island, channel, reply))
  }
  return { message: messageRecord(world, island, channel, message, user.uid) }
}

function send(call: Call, ver: number) {
  const { fields, user, world } = call
  const place = channelFor(call, PERMISSION.SEND_MESSAGES)
  const { island, channel } = place
  // A client that got no answer sends again under the same token.
  const sent = channel.messages.findLast(({ tk, uid }) => tk === fields.tk && uid === user.uid)
  if (sent) return { message: messageRecord(world, island, channel, sent, user.uid) }
  if (!fields.content && !fields.resourceJson) refuse(STATUS.refused, '不能发送空消息')
  return post(call, place, {
    tk: fields.tk,
    type: Number(fields.type) || MESSAGE.text,
    content: fields.content ?? '',
    ver: fields.mentionTargetsJson ? 0 : ver,
    mentionTargetsJson: fields.mentionTargetsJson ?? '[]',
    hashtagJson: fields.hashtagJson ?? '[]',
    resourceJson: fields.resourceJson ?? '',
    referencedIds: fields.referencedMessageId ?? '0',
  })
}

function forward(call: Call) {
  const { relatedContent = '', relatedImageUrl = '', relatedJumpUrl = '', ...fields } = call.fields
  const source = call.world.islands.get(Number(fields.sourceIslandId))
  const related = {
    relatedContent,
    relatedImageUrl,
    relatedJumpUrl,
    relatedType: Number(fields.relatedType) || 0,
    relatedSource: source?.title ?? '',
    relatedIconUrl: source?.coverUrl ?? '',
  }
  const place = channelFor(call, PERMISSION.SEND_MESSAGES)
  return post(call, place, { type: MESSAGE.repost, content: fields.content ?? '', extra: related })
}

function edit(call: Call, ver: number) {
  const { fields, params, user, world, publish } = call
  const { island, channel } = channelFor(call, PERMISSION.SEND_MESSAGES)
  const message = findMessage(channel, params.messageId)
  if (message.uid !== user.uid) refuse(STATUS.noPermission, '只能编辑自己的消息')
  message.content = fields.content ?? ''
  message.mentionTargetsJson = fields.mentionTargetsJson ?? '[]'
  message.hashtagJson = fields.hashtagJson ?? '[]'
  message.ver = ver === 3 ? 0 : ver
  message.edited = true
  publish.channel(island, channel, ITEM.editMessage, messageRecord(world, island, channel, message))
  return { message: messageRecord(world, island, channel, message, user.uid) }
}

function react(call: Call, uid: number, adds: boolean) {
  const { fields, user, publish } = call
  const { island, channel, message } = placeOf(call)
  const reaction = fields.reaction ?? ''
  const known = message.reactions.get(reaction)
  if (adds && !known && !mayIn(island, channel, uid, PERMISSION.CREATE_REACTION)) {
    refuse(STATUS.noPermission, '没有添加新反应的权限')
  }
  if (uid !== user.uid && !mayIn(island, channel, user.uid, PERMISSION.MANAGE_MESSAGES)) {
    refuse(STATUS.noPermission, '没有权限')
  }
  const uids = (known ?? []).filter((one) => one !== uid).concat(adds ? uid : [])
  if (uids.length) message.reactions.set(reaction, uids)
  else message.reactions.delete(reaction)
  publish.channel(island, channel, ITEM.reaction, {
    islandId: island.id,
    islandChannelId: channel.id,
    channelId: channel.id,
    reactionUpdate: { channelCmtIds: message.ids, reaction, count: uids.length, uid, type: Number(adds) },
  })
}

function pinned(world: World, { island, channel }: Place, viewerUid = 0) {
  return channel.pins
    .flatMap((ids) => channel.messages.find((message) => message.ids === ids) ?? [])
    .map((message) => messageRecord(world, island, channel, message, viewerUid))
}

function pin(call: Call, isPinned: boolean) {
  const { params, user, world, publish } = call
  const place = channelFor(call, PERMISSION.MANAGE_MESSAGES)
  const { island, channel } = place
  const message = findMessage(channel, params.messageId)
  channel.pins = [...(isPinned ? [message.ids] : []), ...channel.pins.filter((ids) => ids !== message.ids)]
  const record = messageRecord(world, island, channel, message)
  publish.channel(island, channel, isPinned ? ITEM.topMessage : ITEM.cancelTopMessage, {
    ...record,
    topMessage: pinned(world, place)[0] ?? null,
  })
  if (!isPinned) return
  const name = facesIn(world, island, user.uid).nickName
  const notice = world.addMessage(channel, {
    uid: 0,
    type: MESSAGE.system,
    content: `${name} 置顶了一条消息`,
    extra: { jumpUrl: 'kivolive://channelTopList' },
  })
  const system = messageRecord(world, island, channel, notice)
  publish.channel(island, channel, ITEM.system, { ...system, text: notice.content })
}

export const messages: Endpoints = {
  '/island/v3/channels/{channelId}/messages': {
    open(call) {
      const { island, channel } = channelFor(call, PERMISSION.VIEW_CHANNEL)
      const list = pageAround(call, channel)
      return {
        list: list.map((message) => messageRecord(call.world, island, channel, message, call.user?.uid)),
      }
    },
  },
  '/island/v{ver}/channels/{channelId}/messages/send': (call) => send(call, Number(call.params.ver)),
  '/island/v3/messages/forward/to/channels/{channelId}': forward,
  '/island/v{ver}/channels/{channelId}/messages/{messageId}/edit': (call) =>
    edit(call, Number(call.params.ver)),
  '/island/v3/channels/{channelId}/messages/{messageId}/delete'(call) {
    const { params, user, world, publish } = call
    const { island, channel } = channelFor(call, PERMISSION.VIEW_CHANNEL)
    const message = findMessage(channel, params.messageId)
    if (message.uid !== user.uid && !mayIn(island, channel, user.uid, PERMISSION.MANAGE_MESSAGES)) {
      refuse(STATUS.noPermission, '没有权限撤回该消息')
    }
    channel.messages = channel.messages.filter((one) => one !== message)
    channel.pins = channel.pins.filter((ids) => ids !== message.ids)
    publish.channel(island, channel, ITEM.deleteChat, messageRecord(world, island, channel, message))
  },
  '/island/channel/{channelId}/@me/message/read'(call) {
    const { channel } = channelFor(call, PERMISSION.VIEW_CHANNEL)
    const { messageId = '0' } = call.fields
    const known = channel.reads.get(call.user.uid) ?? '0'
    if (BigInt(messageId) > BigInt(known)) channel.reads.set(call.user.uid, messageId)
  },

  '/island/v4/channels/{channelId}/messages/tops/content': {
    open(call) {
      const place = channelFor(call, PERMISSION.VIEW_CHANNEL)
      const list = pinned(call.world, place, call.user?.uid)
      return { count: list.length, topMessage: list[0] ?? null, topStatus: Number(list.length > 0) }
    },
  },
  '/island/v4/channels/{channelId}/messages/tops'(call) {
    const place = channelFor(call, PERMISSION.VIEW_CHANNEL)
    return pageOf(
      pinned(call.world, place, call.user.uid),
      call.fields.context,
      Number(call.fields.size) || 10,
    )
  },
  '/island/v4/channels/{channelId}/messages/{messageId}/top': (call) => pin(call, true),
  '/island/v4/channels/{channelId}/messages/{messageId}/tops/cancel': (call) => pin(call, false),

  '/island/v3/messages/{messageId}/reactions/create': (call) => react(call, call.user.uid, true),
  '/island/v3/messages/{messageId}/members/{userId}/reactions/delete': (call) =>
    react(call, Number(call.params.userId), false),
  '/island/v3/messages/{messageId}/reactions'(call) {
    const { island, message } = placeOf(call)
    const uids = message.reactions.get(call.fields.reaction ?? '') ?? []
    const { list, ...page } = pageOf(uids, call.fields.context, Number(call.fields.size) || 50)
    return { ...page, list: list.map((uid) => facesIn(call.world, island, uid)) }
  },
}
