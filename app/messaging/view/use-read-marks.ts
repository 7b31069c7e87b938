import { onScopeDispose, watch } from 'vue'
import { markChannelMessageRead } from '@/core/api'
import { bus } from '@/core/bus'
import { tellRead } from '@/core/messages/read-marks'
import { useTimers } from '@/core/page/lifetime'
import { savedSettings } from '@/core/storage'
import { store } from '@/core/store'
import { getChannelFromGroup } from '@/core/utils/islands'
import { isAfter } from '../item'
import type { MessageList } from './message-list'

const PERIOD = 5000

/** Tells the service how far the user has read a channel, while that is on show in a window that can be seen. */
export function useReadMarks(
  islandId: number,
  channelId: number,
  list: MessageList,
  isOnShow: () => boolean,
) {
  let latestReadMessageId = ''

  async function readTo(ids = list.last()?.ids): Promise<void> {
    if (!isOnShow() || !ids || !isAfter(ids, latestReadMessageId)) return
    latestReadMessageId = ids
    savedSettings.setIslandChannelLastInfo(islandId, channelId, ids)
    if (!store.state.user.user.uid) return
    const mark = () => markChannelMessageRead({ channelId, messageId: ids })
    if (!(await tellRead(`channel ${channelId}`, mark))) return
    const channel = getChannelFromGroup({ channelId })
    if (channel) channel.latestReadMessageIds = ids
    bus.$emit('CHANNEL_MARKED_READ', channelId)
  }

  async function markRead(ids?: string): Promise<void> {
    if (store.state.common.isShown) await readTo(ids)
  }

  // What came before the window was hidden has been seen, and what has come since is seen when it shows again.
  watch(
    () => store.state.common.isShown,
    () => void readTo(),
    { flush: 'sync' },
  )
  useTimers().every(PERIOD, () => void markRead())
  onScopeDispose(() => void markRead())
  return { markRead }
}
