import type { ChannelGroup, IslandGadget } from '@/core/types'

/** Takes a gadget out of every group, and puts it at the end of the one that is given, if it is there. */
export function placeGadget(groups: ChannelGroup[], gadgetId: number, groupId?: number): void {
  for (const group of groups) {
    group.channelList = group.channelList.filter((entry) => entry.gadgetId !== gadgetId)
  }
  if (groupId === undefined) return
  const group = groups.find(({ id }) => id === groupId) ?? groups.find(({ id }) => id === 0)
  group?.channelList.push({ gadgetId } as IslandGadget)
}
