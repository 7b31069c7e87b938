import { reportArticleRead } from '../api'
import {
  IDENTITY_CHANNEL_PUB,
  IDENTITY_CHANNEL_READ,
  IDENTITY_GROUP_MANAGE_AT_ALL,
  IDENTITY_GROUP_MANAGE_CHANNEL,
  IDENTITY_GROUP_MANAGE_EDIT_GROUP,
  IDENTITY_GROUP_MANAGE_MEMBER,
  IDENTITY_GROUP_MANAGE_MESSAGE,
  STORAGE_ARTICLEID_REPORT_READ,
} from '../constants'
import { jsonStorage, savedSettings } from '../storage'
import { store } from '../store'
import type { Channel, Island } from '../types'
import { toast } from './feedback'

const READ_REPORT_SPACING = 360_000

/** Whether an island still exists; tells the user if not. */
export function canVisitIsland(island?: Pick<Island, 'status'> | null, showToast = true): boolean {
  const complaint = island?.status == null ? '该群不存在' : island.status === -1 ? '该群已解散' : ''
  if (complaint && showToast) toast(complaint)
  return !complaint
}

/** The channel with which an island opens: the last one chosen there, else its default; 0 without either. */
export const getIslandDefaultVisitChannelId = (island: Pick<Island, 'id' | 'defaultChannelId'>) =>
  savedSettings.getLastSelectedTextChannelId(island.id) || island.defaultChannelId || 0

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

/** A channel of the open island. */
export const getChannelFromGroup = ({ channelId }: { channelId: number }): Channel | undefined =>
  store.state.island.groupList
    .flatMap((group) => group.channelList)
    .find((entry): entry is Channel => !entry.gadgetId && entry.id === channelId)

/** Reports that a post was read, once in 6 minutes. */
export async function articleReportRead(articleId: number | string): Promise<void> {
  const times = () => jsonStorage.get<Record<string, number>>(STORAGE_ARTICLEID_REPORT_READ) ?? {}
  if (Date.now() - (times()[articleId] ?? 0) <= READ_REPORT_SPACING) return
  try {
    await reportArticleRead({ articleId })
    jsonStorage.set(STORAGE_ARTICLEID_REPORT_READ, { ...times(), [articleId]: Date.now() })
  } catch {
    // The next reading reports again.
  }
}
