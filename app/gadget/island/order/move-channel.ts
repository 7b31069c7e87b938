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
