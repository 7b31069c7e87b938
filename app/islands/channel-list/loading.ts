import { nextTick, ref, toRaw, watch } from 'vue'
import {
  getGifts,
  getIsland,
  getIslandChannels,
  getIslandFunctionWhitelist,
  getIslandGadgets,
  getUserInviteInfo,
  getVoiceChannelUsers,
  queryAllPoapList,
} from '@/core/api'
import { bus, useBus } from '@/core/bus'
import { IslandMsgCache } from '@/core/message-cache'
import { navigation } from '@/core/navigation'
import { openers } from '@/core/openers'
import { savedSettings } from '@/core/storage'
import { store } from '@/core/store'
import type { Channel, Island } from '@/core/types'
import { getAuditIslandData } from '@/core/utils/audit'
import { hideStartPage, toast } from '@/core/utils/feedback'
import { sortChannelList } from '@/core/utils/islands'
import type { Column } from './column'
import { buildGroups } from './groups'

/** A channel record lists no more members than this; the others are asked for. */
const LISTED_MEMBERS = 8

interface Load {
  islandId: number
  isUnderWay: boolean
  /** A change came after the questions were asked, so the answers may lack it. */
  isOutdated: boolean
  callbacks: (() => void)[]
}

interface LoadingHooks {
  /** The island's records have arrived and the user is no member of it. */
  onVisit: () => void
  /** The groups stand; `isOpening` for an island that wasn't on show before. */
  onShown: (isOpening: boolean) => void
}

/** Loads the island of the route and keeps the store and the broker topic in step with it. */
export function useIslandLoading(column: Column, { onVisit, onShown }: LoadingHooks) {
  const { place, groupList, shownIslandId } = column
  const hasFailed = ref(false)
  let topicInfo = { islandId: 0, topic: '' }
  /** Only its answers count. */
  let newest: Load | undefined

  /** Loads the island again; while a load is under way its questions are asked once more after it. */
  async function fetchIslandInfo({ cb }: { cb?: () => void } = {}) {
    const { islandId } = place
    if (!islandId) return
    if (!navigator.onLine) {
      newest = undefined
      hasFailed.value = true
      return toast('网络已断开')
    }
    const callbacks = cb ? [cb] : []
    if (newest?.isUnderWay && newest.islandId === islandId) {
      newest.isOutdated = true
      newest.callbacks.push(...callbacks)
      return
    }
    const own: Load = (newest = { islandId, isUnderWay: true, isOutdated: false, callbacks })
    const isNewest = () => newest === own
    hasFailed.value = false
    try {
      do {
        // What happens in the same moment, such as a sign-in with its events, asks for one load.
        await nextTick()
        own.isOutdated = false
        await load(islandId, isNewest)
      } while (own.isOutdated && isNewest())
    } catch (error) {
      own.isUnderWay = false
      if (!isNewest()) return
      hasFailed.value = true
      return toast(`fetchIslandInfo fail: ${error instanceof Error ? error.message : ''}`)
    }
    own.isUnderWay = false
    own.callbacks.forEach((callback) => callback())
    hideStartPage()
  }

  async function load(islandId: number, isNewest: () => boolean) {
    readFeatures(islandId, isNewest)
    const [info, { list, groupList: serverGroups }, { list: gadgets }, { gifts = [] }] = await Promise.all([
      getIsland({ islandId }),
      getIslandChannels({ islandId }),
      getIslandGadgets({ islandId }),
      getGifts({ islandId }),
    ])
    if (!isNewest()) return

    const { uid } = store.state.user.user
    const { isMember, member, permission = '', hasSubscriptionPack, isGiftsOpen, config, subConfig } = info
    const island: Island = { ...getAuditIslandData(info.island), isMember }
    island.unread = (island.latestContentTimestamp ?? 0) > savedSettings.getIslandLastInfo(islandId).timestamp
    if (!isMember) receiveVisitor(island)

    const channelList = sortChannelList({ groupList: serverGroups, list })
    const ownVoice = channelList.find(({ id }) => id === column.voiceChannelId.value)
    if (ownVoice) void store.dispatch('SET_VOICE_CHANNEL_PERMISSION', ownVoice.permission ?? '')
    const open = list.find(({ id }) => id === place.channelId)
    if (open) open.countUnreadMessage = 0

    store.commit('UPDATE_CHANNEL_LIST', channelList)
    store.commit('UPDATE_ISLAND', island)
    store.commit('UPDATE_HAS_SUBSCRIPTION_PACK', hasSubscriptionPack)
    store.commit('UPDATE_ISLAND_PERMISSION', permission)
    store.commit('UPDATE_MEMBER', { ...member })
    store.commit('UPDATE_IS_MEMBER', isMember)
    store.commit('UPDATE_IS_OWNER', uid > 0 && uid === island.uid)
    store.commit('UPDATE_GIFT_MAP', Object.fromEntries(gifts.map((gift) => [gift.giftId, gift])))
    store.commit('UPDATE_IS_GIFTSOPEN', isGiftsOpen)
    for (const name of ['GET_SPEAK_RULE', 'GET_POINTS_CONFIG', 'GET_SOCIALCARD_CONFIG'] as const) {
      store.dispatch(name, { islandId, refresh: true }).catch(() => {})
    }
    void readInvitation(islandId, uid > 0 && isMember, isNewest)
    switchTopic({ islandId, topic: subConfig ? subConfig.topic + subConfig.subTopic : '' })

    groupList.value = buildGroups({
      channels: list,
      gadgets,
      groupList: serverGroups,
      sortConfig: config?.sortConfig,
      foldInfo: savedSettings.getIslandFoldInfo(islandId),
      shown: groupList.value,
    })
    if (isMember) savedSettings.setIslandLastInfo(islandId)
    if (uid) void readCrowdedChannels(list, isNewest)
    store.commit('UPDATE_GROUP_LIST', [...toRaw(groupList.value)])

    const isOpening = shownIslandId.value !== islandId
    shownIslandId.value = islandId
    onShown(isOpening)
    if (!isMember) onVisit()
  }

  function receiveVisitor(island: Island) {
    const { inv, inviteCode } = navigation.current.query
    savedSettings.setIslandInviteCode(island.id, String(inv ?? inviteCode ?? ''))
    if (island.open) return
    const closeCallBack = () => void navigation.push('/channel/discover')
    void openers.showIslandCard({ island, closeCallBack })
  }

  /** Nobody waits for these; until they have answered, and when they fail, the island lacks them. */
  function readFeatures(islandId: number, isNewest: () => boolean) {
    if (shownIslandId.value !== islandId || !column.viewer.value.uid) {
      column.canManageResChannel.value = false
      column.haveDigitalMedal.value = false
    }
    if (column.viewer.value.uid) {
      getIslandFunctionWhitelist({ islandId }, { disableToastCode: [-1] })
        .then(({ editResChannel }) => {
          if (isNewest()) column.canManageResChannel.value = Boolean(editResChannel)
        })
        .catch(() => {})
    }
    queryAllPoapList({ islandId, context: '', size: 1 })
      .then(({ list }) => {
        if (isNewest()) column.haveDigitalMedal.value = list.length > 0
      })
      .catch(() => {})
  }

  async function readInvitation(islandId: number, isOwnMember: boolean, isNewest: () => boolean) {
    Object.assign(column.invitation, { inviteCode: '', inviteQRCodeText: '' })
    if (!isOwnMember) return
    const reply = await getUserInviteInfo({ islandId }).catch(() => undefined)
    if (!reply || !isNewest()) return
    const { inviteCode = '', inviteQRCodeText = '' } = reply
    Object.assign(column.invitation, { inviteCode, inviteQRCodeText })
  }

  async function readCrowdedChannels(channels: Channel[], isNewest: () => boolean) {
    const crowded = channels.filter(({ voiceMemberCount = 0 }) => voiceMemberCount > LISTED_MEMBERS)
    await Promise.all(crowded.map(({ id }) => readVoiceMembers(column, id, isNewest)))
  }

  /** Follows the island's live items; those of an island in which the user talks go on arriving. */
  function switchTopic(next: typeof topicInfo) {
    const { islandId, topic } = topicInfo
    topicInfo = next
    const talksThere = column.voiceChannelId.value > 0 && store.state.voice.islandId === islandId
    if (topic !== next.topic && !talksThere) bus.$emit('UNSUB_TOPIC', topic)
    void nextTick(() => bus.$emit('SUB_TOPIC', next.topic))
  }

  const refreshData = () => void fetchIslandInfo()

  useBus('UPDATE_ISLAND_INFO', refreshData)
  useBus('LOGIN_SUCCESS', refreshData)
  useBus('MQTT_RECONNECTED_AFTER_LOSS', refreshData)
  watch(() => store.state.user.user, refreshData)
  watch(
    () => place.islandId,
    () => {
      newest = undefined
      IslandMsgCache.clearMsgList()
      refreshData()
    },
  )
  refreshData()

  return { hasFailed, fetchIslandInfo, refreshData }
}

/** Reads the members of a listed voice channel again; a failure leaves them as they are. */
export async function readVoiceMembers(
  { findChannel }: Column,
  channelId: number,
  isWanted = () => true,
): Promise<void> {
  const reply = await getVoiceChannelUsers({ channelId }).catch(() => undefined)
  const channel = findChannel(channelId)
  if (!reply || !channel || !isWanted()) return
  channel.voiceMemberList = reply.list
  channel.voiceMemberCount = reply.voiceMemberCount
}
