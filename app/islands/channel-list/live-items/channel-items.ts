import { watch } from 'vue'
import { handleItem, ISLAND_MQTT_SUB_TYPE } from '@/core/api'
import { useBus } from '@/core/bus'
import { CHANNEL_TYPE } from '@/core/constants'
import { IslandMsgCache } from '@/core/messages/message-cache'
import { navigation } from '@/core/page/navigation'
import { parseField } from '@/core/requests/records'
import { savedSettings } from '@/core/storage'
import { store } from '@/core/store'
import type { Channel, ChannelMessage, ItemHandlers } from '@/core/types'
import { isDesktopClient } from '@/core/utils/environment'
import { quitVoice } from '@/islands/channel/quit-voice'
import { changedFields } from '@/islands/channel/use-channel-items'
import type { Column } from '../column'
import { canView } from '../groups'
import { visitedIslands } from '../loading/visited'
import { tellOfMessage } from '@/islands/new-messages/channel-notices'
import { isWanted } from '@/islands/new-messages/unread'

const type = ISLAND_MQTT_SUB_TYPE

/** Counts unread messages, has them told of on the desktop and follows what changes about the island's channels. */
export function useChannelItems(
  { route, findChannel, voiceChannelId }: Column,
  fetchIslandInfo: (options?: { cb?: () => void }) => Promise<void>,
) {
  let latestMessageId: string | undefined

  const isHere = (islandId?: number) => Number(islandId) === route.islandId
  const reload = () => void fetchIslandInfo()
  const reloadIfHere = ({ id }: { id?: number }) => {
    if (isHere(id)) reload()
  }

  const handlers: ItemHandlers = {
    [type.system]: updateChannelUnreadCount,
    [type.chat]: updateChannelUnreadCount,
    [type.article]: updateChannelUnreadCount,
    [type.update_island_info]: reloadIfHere,
    [type.island_permission_change]: reloadIfHere,
    [type.user_permission_change]: reloadIfHere,
    [type.update_channel_info]: reload,
    [type.sort_channel]({ islandId, deleteChannelIds }) {
      if (isHere(islandId)) void fetchIslandInfo({ cb: leaveMissingChannel })
      const deleted = parseField<(number | string)[]>(deleteChannelIds, []).map(Number)
      if (deleted.includes(voiceChannelId.value)) quitVoice()
    },
    [type.channel_notify_setting_change]({ channelId, notifySetting }) {
      const channel = store.state.island.channelList.find(({ id }) => id === Number(channelId))
      if (channel) channel.notifySetting = notifySetting
    },
    [type.island_notify_setting_change]({ islandId, notifySetting }) {
      if (isHere(islandId)) store.commit('UPDATE_MEMBER', { ...store.state.island.member, notifySetting })
    },
    [type.member_update]({ member, islandId, uid }) {
      if (!member || !isHere(islandId) || uid !== store.state.user.user.uid) return
      store.commit('UPDATE_MEMBER', { ...store.state.island.member, ...changedFields(member) })
    },
    [type.join_island_on_other_client]: ({ id = 0 }) => savedSettings.removeIslandInviteCode(id),
  }

  /** An island in which the user talks goes on telling of itself, and is to come back with what is new. */
  const findLeft = (islandId = 0, channelId = 0) =>
    visitedIslands.get(Number(islandId))?.channels.find(({ id }) => id === Number(channelId))

  /** What stands before the first new message, which is kept already, had come while the user was there. */
  function keepReadMark(left: Channel) {
    const read = IslandMsgCache.getMsgList({ islandId: left.islandId, channelId: left.id })?.at(-2)
    if (read && !left.countUnreadMessage) left.latestReadMessageIds = read.ids
  }

  function updateChannelUnreadCount(message: Partial<ChannelMessage>) {
    const { ids } = message
    const channelId = message.islandChannelId || message.channelId
    const listed = findChannel(channelId)
    const channel = listed ?? findLeft(message.islandId, channelId)
    // The broker may deliver an item twice in a row.
    const isRepeated = Boolean(ids) && ids === latestMessageId
    latestMessageId = ids
    if (!channel) return
    if (!listed) keepReadMark(channel)
    if (channel.id !== route.channelId && !isRepeated) {
      channel.countUnreadMessage = (channel.countUnreadMessage ?? 0) + 1
    }
    if (!isDesktopClient || store.state.common.isFocus) return
    if (isHere(message.islandId)) void tellOfMessage(message, channel)
  }

  /** Whoever writes in a channel has read it. The message may have gone out late, or from another client. */
  function readChannel({ islandChannelId }: { islandChannelId?: number }) {
    const channel = findChannel(islandChannelId)
    if (channel) channel.countUnreadMessage = 0
  }

  /** Goes to a channel that exists when the open one has been deleted or hidden. */
  function leaveMissingChannel() {
    const { channelList } = store.state.island
    if (channelList.some(({ id }) => id === route.channelId)) return
    const path = `/channel/${route.islandId}/${channelList.find(canView)?.id ?? 0}`
    if (navigation.current.path !== path) void navigation.push(path)
  }

  useBus('MQTT_CHANNEL_MESSAGE_ARRIVED', (item) => {
    const { uid } = store.state.user.user
    const { blockList } = store.state.user.extInfo
    if (isWanted(item, { uid, blockList })) handleItem(handlers, item)
    else if (item.subType === type.chat && item.msg.uid === uid) readChannel(item.msg)
  })
  useBus('CLEAR_CHANNEL_UNREAD_COUNT', ({ id }) => {
    const channel = findChannel(id)
    if (channel) channel.countUnreadMessage = 0
  })
  useBus('ISLAND_CHANGE_SOCIAL_CARD', ({ msg }) => {
    store.commit('UPDATE_SOCIALCARD_CONFIG', { socialCard: msg.config ?? null })
  })
  watch(
    () => route.channelId,
    (id) => {
      const channel = findChannel(id)
      // The view of a text channel still has to see how much is new.
      if (channel && channel.type !== CHANNEL_TYPE.TEXT) channel.countUnreadMessage = 0
    },
  )
}
