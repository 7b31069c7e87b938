import type { ChannelGroup, ChannelSortConfig } from '@/core/types'

const CHANNEL = 1 as const
const GADGET = 2 as const

/**
 * The island's order with a gadget taken out, or put at the end of a group; nothing when there is no such group.
 * Channels and gadgets share the ids that count as listed.
 */
export function orderWithGadget(
  groups: Pick<ChannelGroup, 'id' | 'channelList'>[],
  change: { remove: number } | { add: number; groupId: number },
): ChannelSortConfig | undefined {
  const seen = new Set<number>('remove' in change ? [change.remove] : [])
  const seenGroups = new Set<number>()
  const list: ChannelSortConfig['list'] = groups
    .filter(({ id }) => !seenGroups.has(id) && seenGroups.add(id))
    .map(({ id: groupId, channelList }) => ({
      groupId,
      list: channelList
        .map((entry) =>
          entry.gadgetId
            ? { type: GADGET, id: Number(entry.gadgetId) }
            : { type: CHANNEL, id: Number(entry.id) },
        )
        .filter(({ id }) => !seen.has(id) && seen.add(id)),
    }))
  if ('add' in change) {
    const group = list.find(({ groupId }) => groupId === change.groupId)
    if (!group) return undefined
    group.list.push({ type: GADGET, id: change.add })
  }
  return { list }
}
