import type { SortedGroup } from '@/core/requests/replies'

/** Moves a channel by one place; at the edge of its group it goes over into the next one. */
export function moveChannel(
  groups: SortedGroup[],
  group: number,
  place: number,
  step: 1 | -1,
): SortedGroup[] {
  const from = groups[group]!.channelList
  const isLeaving = step < 0 ? place === 0 : place === from.length - 1
  const target = isLeaving ? group + step : group
  if (!groups[target]) return groups
  const moved = from[place]!
  const changed = groups.map((one) => ({ ...one, channelList: [...one.channelList] }))
  changed[group]!.channelList.splice(place, 1)
  const into = changed[target]!.channelList
  into.splice(isLeaving ? (step < 0 ? into.length : 0) : place + step, 0, moved)
  return changed
}

/** Where a channel was put: in front of another one of its group, or at the end. */
export interface ChannelMove {
  id: number
  groupId: number
  before?: number
}

export function placeOf(groups: SortedGroup[], id: number): ChannelMove {
  const { id: groupId, channelList } = groups.find((group) => group.channelList.some((one) => one.id === id))!
  return { id, groupId, before: channelList[channelList.findIndex((one) => one.id === id) + 1]?.id }
}

/** Takes the user's steps in the order as it is by now, which others may have changed. */
export const withChannelMoves = (groups: SortedGroup[], moves: ChannelMove[]): SortedGroup[] =>
  moves.reduce((order, { id, groupId, before }) => {
    const moved = order.flatMap(({ channelList }) => channelList).find((one) => one.id === id)
    if (!moved || !order.some((group) => group.id === groupId)) return order
    return order.map((group) => {
      const others = group.channelList.filter((one) => one !== moved)
      const place = others.findIndex((one) => one.id === before)
      const channelList =
        group.id === groupId ? others.toSpliced(place < 0 ? others.length : place, 0, moved) : others
      return { ...group, channelList }
    })
  }, groups)
