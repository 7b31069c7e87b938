import { getIsland, getIslandChannels, getIslandGadgets, updateIslandSortConfig } from './api'
import { buildGroups, LEFT_OUT, LIST_CHANNEL_TYPE, toSortConfig } from './channel-groups'
import { saveOver } from './requests/edits'
import { QUIET } from './requests/http'
import { untraced } from './requests/outcome'
import type { Channel, ChannelGroup, ChannelSortConfig } from './types'

const { CHANNEL } = LIST_CHANNEL_TYPE

/** Puts new channels into their groups, as their makers may not have stored an order yet. */
function withNewChannels({ list = [] }: ChannelSortConfig, channels: Channel[]): ChannelSortConfig {
  const isNamed = ({ id }: Channel) =>
    list.some((group) => group.list?.some((entry) => entry.type === CHANNEL && entry.id === id))
  const left = channels.filter((channel) => !isNamed(channel))
  const newIn = (group: number) =>
    left.flatMap(({ id, groupId }) => (groupId === group ? { type: CHANNEL, id } : []))
  return {
    list: list.map(({ groupId, list = [] }) => ({ groupId, list: [...list, ...newIn(groupId)] })),
  }
}

async function readGroups(islandId: number): Promise<ChannelGroup[]> {
  const [{ config }, { list: channels, groupList }, { list: gadgets }] = await Promise.all([
    getIsland({ islandId }, QUIET),
    getIslandChannels({ islandId }, QUIET),
    getIslandGadgets({ islandId }, QUIET),
  ])
  const sortConfig = config?.sortConfig && withNewChannels(config.sortConfig, channels)
  const groups = buildGroups({ channels, gadgets, groupList, sortConfig })
  // New groups come before what a stored order left out.
  return [...groups.filter(({ id }) => id !== LEFT_OUT), ...groups.filter(({ id }) => id === LEFT_OUT)]
}

/**
 * Stores an island's order of groups, channels and gadgets: `change` repeats the user's step on the service's present
 * order. `deleted` names what to delete, as JSON texts of ids. When the answer gets lost the user is told that nobody
 * knows, and sees the present order; callers that send again themselves pass the plain call as `send`.
 */
export const updateSortConfig = (
  islandId: number,
  change: (groups: ChannelGroup[]) => unknown = () => {},
  deleted: Partial<Record<`delete${'Group' | 'Channel' | 'Gadget'}IdArrayJson`, string>> = {},
  send = untraced(updateIslandSortConfig),
) =>
  saveOver(
    `order of island ${islandId}`,
    () => readGroups(islandId),
    (groups) => {
      change(groups)
      return JSON.stringify(toSortConfig(groups))
    },
    (sortConfigJson) =>
      send({
        islandId,
        sortConfigJson,
        deleteGroupIdArrayJson: '',
        deleteChannelIdArrayJson: '',
        deleteGadgetIdArrayJson: '',
        ...deleted,
      }),
    (groups) => JSON.stringify(toSortConfig(groups)),
  )
