import {
  IDENTITY_CHANNEL_PUB,
  IDENTITY_CHANNEL_READ,
  IDENTITY_GROUP_MANAGE_AT_ALL,
  IDENTITY_GROUP_MANAGE_CHANNEL,
  IDENTITY_GROUP_MANAGE_EDIT_GROUP,
  IDENTITY_GROUP_MANAGE_MEMBER,
  IDENTITY_GROUP_MANAGE_MESSAGE,
} from '../constants'
import type { Island } from '../types'

/** An island's setting bits by name. */
export const getAuthMap = (bits: number) => ({
  member: Boolean(bits & IDENTITY_GROUP_MANAGE_MEMBER),
  channel: Boolean(bits & IDENTITY_GROUP_MANAGE_CHANNEL),
  message: Boolean(bits & IDENTITY_GROUP_MANAGE_MESSAGE),
  atAll: Boolean(bits & IDENTITY_GROUP_MANAGE_AT_ALL),
  editGroup: Boolean(bits & IDENTITY_GROUP_MANAGE_EDIT_GROUP),
  channelRead: Boolean(bits & IDENTITY_CHANNEL_READ),
  channelPub: Boolean(bits & IDENTITY_CHANNEL_PUB),
})

type Sorted = { groupId?: number; sort?: number }

/** Channels in the order in which they show: those outside every group, then group by group. */
export function sortChannelList<T extends Sorted>({
  groupList,
  list,
}: {
  groupList: { id: number }[]
  list: T[]
}): T[] {
  return [0, ...groupList.map(({ id }) => id)].flatMap((groupId) =>
    list
      .filter((channel) => (channel.groupId ?? 0) === groupId)
      .sort((one, other) => (one.sort ?? 0) - (other.sort ?? 0)),
  )
}

/** The saved order: folders, each with its islands. */
export interface IslandFolders {
  list?: { islandIds: number[] }[]
}

/** Islands in their saved order; those that it doesn't name follow in the order of the service. */
export function orderIslands<T extends Pick<Island, 'id'>>(islands: T[], folders?: IslandFolders): T[] {
  const left = new Map(islands.map((island) => [island.id, island]))
  const saved = (folders?.list ?? []).flatMap(({ islandIds }) => islandIds ?? [])
  const placed = saved.flatMap((id) => {
    const island = left.get(id)
    left.delete(id)
    return island ?? []
  })
  return [...placed, ...left.values()]
}
