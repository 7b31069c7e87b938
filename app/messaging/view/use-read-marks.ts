import { onScopeDispose } from 'vue'
import { markChannelMessageRead } from '@/core/api'
import { bus } from '@/core/bus'
import { useListener, useTimers } from '@/core/page/lifetime'
import { savedSettings } from '@/core/storage'
import { store } from '@/core/store'
import { getChannelFromGroup } from '@/core/utils/islands'
import { isAfter } from '../item'
import { tellRead } from '../read-marks'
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

  async function markRead(ids = list.last()?.ids): Promise<void> {
    if (document.hidden || !isOnShow() || !ids || !isAfter(ids, latestReadMessageId)) return
    latestReadMessageId = ids
    savedSettings.setIslandChannelLastInfo(islandId, channelId, ids)
    if (!store.state.user.user.uid) return
    const mark = () => markChannelMessageRead({ channelId, messageId: ids })
    if (!(await tellRead(`channel ${channelId}`, mark))) return
    const channel = getChannelFromGroup({ channelId })
    if (channel) channel.latestReadMessageIds = ids
    bus.$emit('CHANNEL_MARKED_READ', channelId)
  }

  useListener('visibilitychange', () => void markRead())
  useTimers().every(PERIOD, () => void markRead())
  onScopeDispose(() => void markRead())
  return { markRead }
}
