import { withPlaced, type Place } from '@/core/requests/moves'
import type { ChannelGroup } from '@/core/types'
import { canView, isGadget, isListed, keyOf, LEFT_OUT, UNGROUPED, type Entry } from '../groups'

export type GroupPlace = Place<number>
/** Where an entry stands in its group. */
export interface EntryPlace extends Place<string> {
  groupId: number
}

const holds = (key: string) => (group: ChannelGroup) =>
  group.channelList.some((entry) => keyOf(entry) === key)

/** The place behind an entry of the group. */
export function placeAfter({ id: groupId, channelList }: ChannelGroup, key: string): EntryPlace {
  const next = channelList[channelList.findIndex((entry) => keyOf(entry) === key) + 1]
  return { groupId, before: next && keyOf(next) }
}

/**
 * Whether a group may stand at a place: the part without a group stays first, what a stored order left out stays last.
 */
export const isFree = (groups: ChannelGroup[], { before }: GroupPlace) =>
  before === undefined ? groups.at(-1)?.id !== LEFT_OUT : before !== UNGROUPED || groups[0]?.id !== UNGROUPED

/**
 * Where somebody has put an entry, told so that it holds while others change the order: behind the last one that it has
 * passed on its way down, else in front of the next one. `next` is what followed it before.
 */
export function placeMeant<Key>(keys: Key[], key: Key, next?: Key): Place<Key> {
  const place = keys.indexOf(key)
  const hasPassed = next !== undefined && keys.slice(0, place).includes(next)
  return hasPassed ? { after: keys[place - 1] } : { before: keys[place + 1] }
}

/** Gives the place where the group stood before, or nothing when it stays there. */
export function moveGroup(groups: ChannelGroup[], id: number, place: GroupPlace): GroupPlace | undefined {
  const from = groups.findIndex((group) => group.id === id)
  const group = groups[from]
  if (!group || id <= UNGROUPED) return undefined
  const order = withPlaced(groups, group, place, (one) => one.id)
  const to = order.indexOf(group)
  if (to === from || !isFree(groups, { before: order[to + 1]?.id })) return undefined
  const former = { before: groups[from + 1]?.id }
  groups.splice(from, 1)
  groups.splice(to, 0, group)
  return former
}

/** Gives the place where the entry stood before, or nothing when it stays there. */
export function moveEntry(groups: ChannelGroup[], key: string, place: EntryPlace): EntryPlace | undefined {
  const source = groups.find(holds(key))
  const target = groups.find(({ id }) => id === place.groupId)
  if (!source || !target) return undefined
  const former = placeAfter(source, key)
  const from = source.channelList.findIndex((one) => keyOf(one) === key)
  const entry = source.channelList[from]!
  const to = withPlaced(target.channelList, entry, place, keyOf).indexOf(entry)
  if (source === target && to === from) return undefined
  source.channelList.splice(from, 1)
  target.channelList.splice(to, 0, entry)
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

/** Hides the headers of hidden groups again; a group that was emptied or that got something to see keeps its header. */
export function hideHeadersAgain(groups: ChannelGroup[]): void {
  for (const group of groups) {
    const { id, channelList, fleetingShow } = group
    const isHidden = channelList.length > 0 && !channelList.some((entry) => isGadget(entry) || canView(entry))
    if (fleetingShow && (id === LEFT_OUT || isHidden)) group.fleetingShow = false
  }
}
