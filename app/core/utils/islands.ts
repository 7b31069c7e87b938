import { reportArticleRead } from '../api'
import { CHANNEL_TYPE, STORAGE_ARTICLEID_REPORT_READ } from '../constants'
import { authPermission } from '../permission'
import { jsonStorage, savedSettings } from '../storage'
import { store } from '../store'
import type { Channel, Island } from '../types'
import { toast } from './feedback'

export { getAuthMap, sortChannelList } from './island-data'

const READ_REPORT_SPACING = 360_000
const MOST_READ_REPORTS = 1000

/** Whether an island still exists; tells the user if not. */
export function canVisitIsland(island?: Pick<Island, 'status'> | null, showToast = true): boolean {
  const complaint = island?.status == null ? '该群不存在' : island.status === -1 ? '该群已解散' : ''
  if (complaint && showToast) toast(complaint)
  return !complaint
}

/** The channel with which an island opens: the last one chosen there, else its default; 0 without either. */
export const getIslandDefaultVisitChannelId = (island: Pick<Island, 'id' | 'defaultChannelId'>) =>
  savedSettings.getLastSelectedTextChannelId(island.id) || island.defaultChannelId || 0

/**
 * Where an island opens: its last view or its default channel if the user may read them, else the first that is left.
 */
export function entranceOf(
  { id, defaultChannelId }: Pick<Island, 'id' | 'defaultChannelId'>,
  channels: Channel[],
): number | string | undefined {
  const readable = channels.filter(({ permission }) => authPermission.VIEW_CHANNEL(permission))
  const isReadable = (view?: number | string) => readable.some((channel) => channel.id === Number(view))
  const last = savedSettings.getLastSelectedTextChannelId(id)
  // Pages of links and gadgets are views as well.
  if (last && (String(last).includes('/') || isReadable(last))) return last
  if (isReadable(defaultChannelId)) return defaultChannelId
  return (readable.find(({ type }) => type !== CHANNEL_TYPE.VOICE) ?? readable[0])?.id
}

/** A channel of the open island. */
export const getChannelFromGroup = ({ channelId }: { channelId: number }): Channel | undefined =>
  store.state.island.groupList
    .flatMap((group) => group.channelList)
    .find((entry): entry is Channel => !entry.gadgetId && entry.id === channelId)

/** Reports that a post was read, once in 6 minutes. */
export async function articleReportRead(articleId: number | string): Promise<void> {
  const times = () => jsonStorage.get<Record<string, number>>(STORAGE_ARTICLEID_REPORT_READ) ?? {}
  // A stored time in the future is from a clock that ran ahead and has been put right.
  if (Math.abs(Date.now() - (times()[articleId] ?? 0)) <= READ_REPORT_SPACING) return
  try {
    await reportArticleRead({ articleId })
    const newest = Object.entries({ ...times(), [articleId]: Date.now() })
      .sort(([, one], [, other]) => other - one)
      .slice(0, MOST_READ_REPORTS)
    jsonStorage.set(STORAGE_ARTICLEID_REPORT_READ, Object.fromEntries(newest))
  } catch {
    // The next reading reports again.
  }
}
