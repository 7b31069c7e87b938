import { reactive, ref, shallowRef, watch } from 'vue'
import { getChannelDetail } from '@/core/api'
import { CHANNEL_TYPE } from '@/core/constants'
import { ApiError } from '@/core/http'
import { report } from '@/core/report'
import { latest } from '@/core/requests'
import { store } from '@/core/store'
import type { Channel } from '@/core/types'
import { toast } from '@/core/utils/feedback'
import { getChannelFromGroup } from '@/core/utils/islands'
import { quitVoice } from './quit-voice'

const NO_PERMISSION = -15002
const NOT_FOUND = -15004

/** The kinds of page that the usage report knows. */
const PAGE_TYPES: Record<number, number> = {
  [CHANNEL_TYPE.TEXT]: 1,
  [CHANNEL_TYPE.ARTICLE]: 2,
  [CHANNEL_TYPE.LINK]: 3,
  [CHANNEL_TYPE.RESOURCE]: 4,
}

/** Keeps the store's channel that of the given place. Without an island or a channel the last one stays. */
export function useChannel(place: { readonly islandId: number; readonly channelId: number }) {
  const shown = reactive({ islandId: 0, channelId: 0 })
  /** The channel as the service last gave it. */
  const detailChannel = shallowRef<Partial<Channel>>({})
  const state = ref<'loading' | 'failed' | 'ready'>('loading')
  const request = latest()

  /** The user hears that a channel in which they were talking is closed to them. */
  function leaveVoice(channelId: number) {
    if (store.state.voice.voiceState?.channelId !== channelId) return
    quitVoice()
    toast('管理员已将你移出频道')
  }

  /** Reads the channel again; `isChanged` after a manager changed it. */
  async function fetchChannel({ isChanged = false } = {}): Promise<void> {
    const { islandId, channelId } = shown
    if (!channelId) return
    try {
      const reply = await request.run(() => getChannelDetail({ channelId }))
      if (!reply) return
      const { channel } = reply.value
      detailChannel.value = channel
      store.commit('UPDATE_CHANNEL', { ...channel })
      state.value = 'ready'
      const pageType = PAGE_TYPES[channel.type]
      const isMember = Number(store.state.island.isMember)
      if (pageType) report('enter_channel_page', { groupId: islandId, channelId, pageType, isMember })
    } catch (error) {
      const status = error instanceof ApiError ? error.status : undefined
      if (status !== NO_PERMISSION && status !== NOT_FOUND) {
        if (state.value === 'loading') state.value = 'failed'
        return
      }
      store.commit('UPDATE_CHANNEL', status === NOT_FOUND ? { isNotFound: true } : { permission: '0' })
      state.value = 'ready'
      if (isChanged) leaveVoice(channelId)
    }
  }

  /** Shows what the channel list knows of the channel at once, and then what the service says. */
  function loadChannel() {
    const { islandId, channelId } = place
    if (!islandId || !channelId) return
    if (channelId !== shown.channelId || state.value === 'failed') {
      const known = getChannelFromGroup({ channelId })
      if (known) store.commit('UPDATE_CHANNEL', { ...known })
      state.value = known ? 'ready' : 'loading'
    }
    Object.assign(shown, { islandId, channelId })
    void fetchChannel()
  }
  watch(() => place.channelId, loadChannel, { immediate: true })

  return { shown, detailChannel, state, fetchChannel, loadChannel }
}
