import type { ChannelSortConfig } from '../../../app/core/types'
import { CHANNEL, ITEM, PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints, type Fields } from '../http'
import { channelFor, channelToShow, islandFor, islandOf } from '../lookup'
import { leaveVoice } from '../membership'
import { hex, parseHex } from '../permissions'
import { channelRecord } from '../records'
import type { Channel, Island, Overwrite } from '../types'
import type { World } from '../world'

/** The channel settings that a form may carry; absent fields change nothing. */
function settingsOf(fields: Fields): Partial<Channel> {
  const texts = ['title', 'voicePassword', 'jumpUrl', 'coverUrl'] as const
  const numbers = [
    'voiceLimit',
    'voicePattern',
    'autoMic',
    'articleSort',
    'articleCommentSort',
    'articleDisplay',
    'rateLimitDuration',
  ] as const
  const masks = ['allow', 'deny'] as const
  return Object.fromEntries([
    ...texts.filter((name) => fields[name] !== undefined).map((name) => [name, fields[name]]),
    ...numbers.filter((name) => fields[name]).map((name) => [name, Number(fields[name])]),
    ...masks.filter((name) => fields[name] !== undefined).map((name) => [name, parseHex(fields[name])]),
  ]) as Partial<Channel>
}

interface AllowList {
  allow: string
  relatedIds: { type: number; relatedId: string }[]
}

const overwritesOf = (world: World, json: string | undefined): Overwrite[] =>
  (JSON.parse(json || '[]') as AllowList[]).flatMap(({ allow, relatedIds }) =>
    relatedIds.map(({ type, relatedId }) => ({
      id: world.nextNumber(),
      type,
      relatedId: Number(relatedId),
      allow: parseHex(allow),
      deny: 0,
    })),
  )

const overwriteRecord = (overwrite: Overwrite) => ({
  ...overwrite,
  allow: hex(overwrite.allow),
  deny: hex(overwrite.deny),
})

/** Tells what changed about a channel; whoever may no longer see it must hear of it too. */
const publishChange = ({ publish }: Pick<Call, 'publish'>, island: Island, channel: Channel) =>
  publish.island(island, ITEM.channelInfo, { id: channel.id, islandId: island.id })

function added({ user, world, publish }: Call, island: Island, channel: Channel) {
  publish.channel(island, channel, ITEM.addChannel, channelRecord(world, island, channel))
  return { channel: channelRecord(world, island, channel, user.uid) }
}

const idsIn = (json: string | undefined) => (JSON.parse(json || '[]') as (number | string)[]).map(Number)

function findOverwrite(channel: Channel, id: number) {
  return channel.overwrites.find((one) => one.id === id) ?? refuse(STATUS.refused, '权限设置不存在')
}

const MANAGE = PERMISSION.MANAGE_CHANNELS
const EDIT = PERMISSION.MANAGE_CHANNELS | PERMISSION.EDIT_CHANNELS

export const channels: Endpoints = {
  '/island/v5/islands/channels': {
    open(call) {
      const island = islandOf(call)
      const uid = call.user?.uid
      return {
        list: island.channels.map((channel) => channelRecord(call.world, island, channel, uid)),
        groupList: island.groups,
      }
    },
  },
  '/island/v5/channels/info': {
    open(call) {
      const { island, channel } = channelToShow(call)
      return { channel: channelRecord(call.world, island, channel, call.user?.uid) }
    },
  },
  '/island/v4/islands/{islandId}/channels/create'(call) {
    const { fields, world } = call
    const island = islandFor(call, MANAGE)
    if (!fields.title?.trim()) refuse(STATUS.refused, '频道名不能为空')
    const channel = world.addChannel(island, {
      ...settingsOf(fields),
      title: fields.title,
      groupId: Number(fields.groupId) || 0,
      type: Object.values(CHANNEL).find((type) => type === Number(fields.type)) ?? CHANNEL.text,
      overwrites: overwritesOf(world, fields.permissionsJson),
    })
    return added(call, island, channel)
  },
  '/island/v4/islands/{islandId}/channels/{channelId}/update'(call) {
    const { island, channel } = channelFor(call, EDIT)
    const { voicePattern } = channel
    Object.assign(channel, settingsOf(call.fields))
    publishChange(call, island, channel)
    if (channel.voicePattern !== voicePattern) {
      for (const presence of channel.voice) presence.micSortStatus = 1
      const change = {
        id: channel.id,
        channelId: channel.id,
        islandId: island.id,
        voicePattern: channel.voicePattern,
      }
      call.publish.island(island, ITEM.voicePattern, change)
    }
    return { channel: channelRecord(call.world, island, channel, call.user.uid) }
  },
  '/island/v4/channels/copy'(call) {
    const { fields, world } = call
    const { island, channel } = channelFor(call, MANAGE)
    const copy = world.addChannel(island, {
      ...structuredClone(channel),
      id: world.nextNumber(),
      sort: island.channels.length + 1,
      title: fields.title ?? channel.title,
      coverUrl: fields.coverUrl ?? '',
      messages: [],
      pins: [],
      reads: new Map(),
      notify: new Map(),
      voice: [],
    })
    return added(call, island, copy)
  },
  '/island/v3/islands/{islandId}/channels/{channelId}/update/notice'(call) {
    const { island, channel } = channelFor(call, EDIT)
    channel.notice = call.fields.notice ?? ''
    channel.hashtagJson = call.fields.hashtagJson ?? ''
    const { id } = channel
    call.publish.channel(island, channel, ITEM.channelNotice, {
      id,
      islandId: island.id,
      islandChannelId: id,
    })
  },
  '/island/v4/channels/{channelId}/voice/password': (call) => ({
    voicePassword: channelFor(call, EDIT).channel.voicePassword,
  }),

  '/island/v3/islands/{islandId}/groups/create'(call) {
    const island = islandFor(call, MANAGE)
    const title = call.fields.title?.trim()
    if (!title) refuse(STATUS.refused, '分组名不能为空')
    const group = { id: call.world.nextNumber(), title }
    island.groups.push(group)
    call.publish.island(island, ITEM.addGroup, { ...group, islandId: island.id })
    return { group }
  },
  '/island/v3/islands/{islandId}/groups/{groupId}/update'(call) {
    const island = islandFor(call, MANAGE)
    const group = island.groups.find(({ id }) => id === Number(call.params.groupId))
    if (!group) refuse(STATUS.refused, '分组不存在')
    group.title = call.fields.title?.trim() || group.title
    call.publish.island(island, ITEM.updateGroup, { ...group, islandId: island.id })
    return { group }
  },
  '/island/v3/islands/{islandId}/config/sort/update'(call) {
    const { fields, world, publish } = call
    const island = islandFor(call, MANAGE)
    const deletedChannels = idsIn(fields.deleteChannelIdArrayJson)
    const deletedGroups = idsIn(fields.deleteGroupIdArrayJson)
    const deletedGadgets = idsIn(fields.deleteGadgetIdArrayJson)
    if (fields.sortConfigJson) {
      const config = JSON.parse(fields.sortConfigJson) as ChannelSortConfig
      island.sortConfig = config
      for (const { groupId, list } of config.list) {
        for (const [index, entry] of list.entries()) {
          const channel = entry.type === 1 ? island.channels.find(({ id }) => id === entry.id) : undefined
          if (channel) Object.assign(channel, { groupId: Math.max(0, groupId), sort: index + 1 })
        }
      }
    }
    for (const channel of island.channels) {
      if (!deletedChannels.includes(channel.id)) continue
      for (const { uid } of channel.voice) leaveVoice(world, publish, uid)
    }
    island.channels = island.channels.filter(({ id }) => !deletedChannels.includes(id))
    island.groups = island.groups.filter(({ id }) => !deletedGroups.includes(id))
    island.gadgets = island.gadgets.filter((id) => !deletedGadgets.includes(id))
    for (const id of deletedChannels) {
      publish.island(island, ITEM.deleteChannel, { id, islandId: island.id, islandChannelId: id })
    }
    publish.island(island, ITEM.sortChannel, {
      islandId: island.id,
      ...(deletedChannels.length > 0 && { deleteChannelIds: JSON.stringify(deletedChannels) }),
    })
  },

  '/island/v3/islands/{islandId}/channels/{channelId}/permissions': (call) => ({
    list: channelFor(call, EDIT).channel.overwrites.map(overwriteRecord),
  }),
  '/island/v3/islands/{islandId}/channels/{channelId}/permissions/create'(call) {
    const { fields, world } = call
    const { island, channel } = channelFor(call, EDIT)
    const overwrite = {
      id: world.nextNumber(),
      type: Number(fields.type),
      relatedId: Number(fields.relatedId),
      allow: parseHex(fields.allow),
      deny: parseHex(fields.deny),
    }
    channel.overwrites.push(overwrite)
    publishChange(call, island, channel)
    return { list: channel.overwrites.map(overwriteRecord) }
  },
  '/island/v3/islands/{islandId}/channels/{channelId}/permissions/{overwriteId}/update'(call) {
    const { island, channel } = channelFor(call, EDIT)
    const overwrite = findOverwrite(channel, Number(call.params.overwriteId))
    overwrite.allow = parseHex(call.fields.allow)
    overwrite.deny = parseHex(call.fields.deny)
    publishChange(call, island, channel)
    return { list: channel.overwrites.map(overwriteRecord) }
  },
  '/island/v3/islands/{islandId}/channels/{channelId}/permissions/{overwriteId}/delete'(call) {
    const { island, channel } = channelFor(call, EDIT)
    const overwrite = findOverwrite(channel, Number(call.params.overwriteId))
    channel.overwrites = channel.overwrites.filter((one) => one !== overwrite)
    publishChange(call, island, channel)
    return { list: channel.overwrites.map(overwriteRecord) }
  },
}
