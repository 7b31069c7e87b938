import type { ChannelGroup } from '@/core/types'
import { canView, isGadget, isListed, keyOf, LEFT_OUT, UNGROUPED, type Entry } from '../groups'

/** Where a group stands: in front of another one, or at the end. */
export interface GroupPlace {
  before?: number
}
/** Where an entry stands: in front of another one of its group, or at its end. */
export interface EntryPlace {
  groupId: number
  before?: string
}

const holds = (key: string) => (group: ChannelGroup) =>
  group.channelList.some((entry) => keyOf(entry) === key)

/** The place behind an entry of the group. */
export function placeAfter({ id: groupId, channelList }: ChannelGroup, key: string): EntryPlace {
  const next = channelList[channelList.findIndex((entry) => keyOf(entry) === key) + 1]
  return { groupId, before: next && keyOf(next) }
}

/**
 * Whether a group may stand there: the part without a group stays first, and what a stored order left out stays last.
 */
export const isFree = (groups: ChannelGroup[], { before }: GroupPlace) =>
  before === undefined ? groups.at(-1)?.id !== LEFT_OUT : before !== UNGROUPED || groups[0]?.id !== UNGROUPED

/** Gives the place where the group stood before, or nothing when it stays there. */
export function moveGroup(groups: ChannelGroup[], id: number, place: GroupPlace): GroupPlace | undefined {
  const from = groups.findIndex((group) => group.id === id)
  const former = { before: groups[from + 1]?.id }
  if (id <= UNGROUPED || from < 0 || place.before === id || place.before === former.before) return undefined
  if (!isFree(groups, place)) return undefined
  const [group] = groups.splice(from, 1)
  const to = groups.findIndex((one) => one.id === place.before)
  groups.splice(to < 0 ? groups.length : to, 0, group!)
  return former
}

/** Gives the place where the entry stood before, or nothing when it stays there. */
export function moveEntry(groups: ChannelGroup[], key: string, place: EntryPlace): EntryPlace | undefined {
  const source = groups.find(holds(key))
  const target = groups.find(({ id }) => id === place.groupId)
  if (!source || !target) return undefined
  const former = placeAfter(source, key)
  if (source === target && (place.before === key || place.before === former.before)) return undefined
  const from = source.channelList.findIndex((entry) => keyOf(entry) === key)
  const [entry] = source.channelList.splice(from, 1)
  const to = target.channelList.findIndex((one) => keyOf(one) === place.before)
  target.channelList.splice(to < 0 ? target.channelList.length : to, 0, entry!)
  return former
}

/** The place one step up (-1) or down (1), over the border of the group where it ends. */
export function entryPlaceBeside(groups: ChannelGroup[], key: string, step: -1 | 1): EntryPlace | undefined {
  const index = groups.findIndex(holds(key))
  const group = groups[index]
  if (!group) return undefined
  const listed: Entry[] = group.channelList.filter(isListed)
  const passed = listed[listed.findIndex((entry) => keyOf(entry) === key) + step]
  if (passed) {
    return step < 0 ? { groupId: group.id, before: keyOf(passed) } : placeAfter(group, keyOf(passed))
  }
  const next = groups[index + step]
  const first = step > 0 ? next?.channelList[0] : undefined
  return next && { groupId: next.id, before: first && keyOf(first) }
}

export function groupPlaceBeside(groups: ChannelGroup[], id: number, step: -1 | 1): GroupPlace | undefined {
  const index = groups.findIndex((group) => group.id === id)
  const passed = groups[index + step]
  if (!passed) return undefined
  return { before: step < 0 ? passed.id : groups[index + 2]?.id }
}

/** Shows the headers of hidden groups for as long as something may be dropped there. */
export function showHiddenHeaders(groups: ChannelGroup[]): void {
  for (const group of groups) if (!group.isShow && group.id !== UNGROUPED) group.fleetingShow = true
}

/** Hides them again; a group that was emptied or that got something to see keeps its header. */
export function hideHeadersAgain(groups: ChannelGroup[]): void {
  for (const group of groups) {
    const { id, channelList, fleetingShow } = group
    const isHidden = channelList.length > 0 && !channelList.some((entry) => isGadget(entry) || canView(entry))
    if (fleetingShow && (id === LEFT_OUT || isHidden)) group.fleetingShow = false
  }
}
