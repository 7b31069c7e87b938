import { withPlaced, type Place } from '@/core/requests/moves'
import type { SortedGroup } from '@/core/requests/replies'

/** Where a channel was put. */
export interface ChannelMove extends Place<number> {
  id: number
  groupId: number
}

/** The move of a channel by one place; at the edge of its group it goes over into the next one. */
export function channelStep(
  groups: SortedGroup[],
  group: number,
  place: number,
  step: 1 | -1,
): ChannelMove | undefined {
  const { id: groupId, channelList } = groups[group]!
  const { id } = channelList[place]!
  const passed = channelList[place + step]
  if (passed) return { id, groupId, [step < 0 ? 'before' : 'after']: passed.id }
  const next = groups[group + step]
  return next && { id, groupId: next.id, before: step < 0 ? undefined : next.channelList[0]?.id }
}

/** Takes the user's steps in the order as it is by now, which others may have changed. */
export const withChannelMoves = (groups: SortedGroup[], moves: ChannelMove[]): SortedGroup[] =>
  moves.reduce((order, { id, groupId, ...place }) => {
    const moved = order.flatMap(({ channelList }) => channelList).find((one) => one.id === id)
    if (!moved || !order.some((group) => group.id === groupId)) return order
    return order.map((group) => ({
      ...group,
      channelList:
        group.id === groupId
          ? withPlaced(group.channelList, moved, place, (one) => one.id)
          : group.channelList.filter((one) => one !== moved),
    }))
  }, groups)
