import { isGadget, newGroup, UNGROUPED, LEFT_OUT, canView, type Entry } from '@/core/channel-groups'
import { isListedChannel } from '@/core/permission'
import type { Channel, ChannelGroup } from '@/core/types'

export * from '@/core/channel-groups'

export const isListed = (entry: Entry) => isGadget(entry) || isListedChannel(entry)

/** Whether entering means buying a subscription first. */
export const isForSale = ({ subscriptionPattern, subscriptionType, hasSubscribe }: Channel) =>
  Boolean(subscriptionPattern) && subscriptionType === 1 && !hasSubscribe

export const isFull = ({ voiceLimit = 0, voiceMemberCount = 0 }: Channel) =>
  voiceLimit > 0 && voiceMemberCount >= voiceLimit

/** The key of an entry in the list, in which a gadget may have a channel's number. */
export const keyOf = (entry: Entry) => (isGadget(entry) ? `gadget-${entry.gadgetId}` : String(entry.id))

/** Puts a new group at the end, but before what a stored order left out. */
export function addGroup(groups: ChannelGroup[], { id, title }: { id: number; title: string }): void {
  const last = groups.findIndex((group) => group.id === LEFT_OUT)
  groups.splice(last < 0 ? groups.length : last, 0, newGroup(id, title))
}

function ungroupedPart(groups: ChannelGroup[]): ChannelGroup {
  if (!groups.some(({ id }) => id === UNGROUPED)) groups.unshift(newGroup(UNGROUPED, ''))
  return groups.find(({ id }) => id === UNGROUPED)!
}

export function addChannel(groups: ChannelGroup[], channel: Channel): void {
  const group = groups.find(({ id }) => id === channel.groupId) ?? ungroupedPart(groups)
  group.channelList.push(channel)
}

/**
 * Takes a group away and leaves its entries in the ungrouped part; gives the function that puts it back, if there is
 * one.
 */
export function removeGroup(groups: ChannelGroup[], groupId: number): (() => void) | undefined {
  const index = groups.findIndex(({ id }) => id === groupId)
  if (index < 0 || groupId <= UNGROUPED) return undefined
  const [removed] = groups.splice(index, 1)
  const entries = removed!.channelList
  ungroupedPart(groups).channelList.push(...entries)
  return () => {
    const ungrouped = ungroupedPart(groups)
    ungrouped.channelList = ungrouped.channelList.filter((entry) => !entries.includes(entry))
    groups.splice(index, 0, removed!)
  }
}

/** Takes a channel out of its group and gives the function that puts it back, or nothing when it isn't listed. */
export function removeChannel(groups: ChannelGroup[], channelId: number): (() => void) | undefined {
  for (const { channelList } of groups) {
    const index = channelList.findIndex((entry) => !isGadget(entry) && entry.id === channelId)
    if (index < 0) continue
    const [removed] = channelList.splice(index, 1)
    return () => void channelList.splice(index, 0, removed!)
  }
  return undefined
}

/** The channel that takes the place of an open one that is deleted: the one before it, else the one after it. */
export function neighbourOf(channels: Channel[], channelId: number): Channel | undefined {
  const visible = channels.filter(canView)
  const index = visible.findIndex(({ id }) => id === channelId)
  return visible[index - 1] ?? visible[index + 1]
}
