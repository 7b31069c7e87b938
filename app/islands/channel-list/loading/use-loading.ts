import { nextTick, toRaw, watch } from 'vue'
import {
  getIslandFunctionWhitelist,
  getUserInviteInfo,
  getVoiceChannelUsers,
  queryAllPoapList,
} from '@/core/api'
import { bus, useBus } from '@/core/bus'
import { CHANNEL_TYPE } from '@/core/constants'
import { ApiError } from '@/core/http'
import { useTimers } from '@/core/lifetime'
import { navigation } from '@/core/navigation'
import { openers } from '@/core/openers'
import { savedSettings, sessionUid } from '@/core/storage'
import { store } from '@/core/store'
import type { Channel, Island } from '@/core/types'
import { getAuditIslandData } from '@/core/utils/audit'
import { hideStartPage, toast } from '@/core/utils/feedback'
import { entranceOf, sortChannelList } from '@/core/utils/islands'
import { hasIslandFailed, islandRefusal } from '@/islands/frame/island-failure'
import { TOPIC_PATIENCE_MS } from '@/islands/frame/kept'
import type { Column } from '../column'
import { useUnreadCounts } from '@/islands/new-messages/unread-counts'
import { dropOldMessages, prepareMessages } from './first-messages'
import { buildGroups } from '../groups'
import { askForIsland, visitedIslands, type IslandAnswers } from './visited'

/** A channel record lists no more members than this; the others are asked for. */
const LISTED_MEMBERS = 8
const RETRY_MS = 5000

interface Load {
  islandId: number
  isUnderWay: boolean
  /** A change came after the questions were asked, so the answers may lack it. */
  isOutdated: boolean
  /** Asked by the session's user, whose record was still on its way; that changes nothing of the answers. */
  awaitedUid: number
  callbacks: (() => void)[]
}

interface LoadingHooks {
  /** The island's records have arrived and the user is no member of it, or the user's own record came after them. */
  onVisit: () => void
  /** The groups stand; `isOpening` for an island that wasn't on show before. */
  onShown: (isOpening: boolean) => void
}

/** Loads the island of the route and keeps the store and the broker topic in step with it. */
export function useIslandLoading(column: Column, { onVisit, onShown }: LoadingHooks) {
  const { route, groupList, shownIslandId } = column
  const { after } = useTimers()
  const unread = useUnreadCounts(column, () => void fetchIslandInfo())
  let cancelRetry = () => {}
  let topicInfo = { islandId: 0, topic: '' }
  /** Only its answers count. */
  let newest: Load | undefined
  /** What is on show was seen before, and the service hasn't said yet whether it still is so. */
  let isFromMemory = false

  /** Loads the island again; while a load is under way its questions are asked once more after it. */
  async function fetchIslandInfo({ cb, isRepeated = false }: { cb?: () => void; isRepeated?: boolean } = {}) {
    const { islandId } = route
    cancelRetry()
    if (!islandId) return
    if (!navigator.onLine) {
      newest = undefined
      islandRefusal.value = ''
      hasIslandFailed.value = true
      return toast('网络已断开')
    }
    const callbacks = cb ? [cb] : []
    if (newest?.isUnderWay && newest.islandId === islandId) {
      newest.isOutdated = true
      newest.callbacks.push(...callbacks)
      return
    }
    const own: Load = (newest = { islandId, isUnderWay: true, isOutdated: false, awaitedUid: 0, callbacks })
    const isNewest = () => newest === own
    const runCallbacks = () => own.callbacks.forEach((callback) => callback())
    hasIslandFailed.value = false
    try {
      do {
        // What happens in the same moment, such as a sign-in with its events, asks for one load.
        await nextTick()
        own.isOutdated = false
        own.awaitedUid = store.state.user.user.uid ? 0 : sessionUid()
        await load(islandId, isNewest)
      } while (own.isOutdated && isNewest())
    } catch (error) {
      own.isUnderWay = false
      own.awaitedUid = 0
      if (!isNewest()) return
      const isRefused = error instanceof ApiError && error.status !== undefined
      islandRefusal.value = isRefused ? error.message : ''
      hasIslandFailed.value = true
      if (isRefused && isFromMemory) forget(islandId)
      // An island that isn't there yet may be refused for good; one on show would stay as it was.
      if (!isRefused || shownIslandId.value === islandId) {
        cancelRetry = after(RETRY_MS, () => void fetchIslandInfo({ cb: runCallbacks, isRepeated: true }))
      }
      if (isRepeated) return
      return toast((isRefused && error.message) || '群信息加载失败，请检查网络后重试')
    }
    own.isUnderWay = false
    runCallbacks()
    hideStartPage()
  }

  async function load(islandId: number, isNewest: () => boolean) {
    const isOpening = shownIslandId.value !== islandId
    const messages = isOpening && prepareMessages(islandId, route.channelId)
    const known = unread.news()
    const uid = sessionUid()
    const answers = await askForIsland(islandId)
    await messages
    // What a visitor may do says nothing of who has signed in since; the sign-in asks again.
    if (!isNewest() || uid !== sessionUid()) return
    visitedIslands.set(islandId, answers)
    isFromMemory = false
    await show(islandId, answers)
    if (!isNewest()) return
    if (unread.news() > known) unread.repeatLater()

    const { isMember } = answers.info
    const ownVoice = answers.channels.find(({ id }) => id === column.voiceChannelId.value)
    if (ownVoice) void store.dispatch('SET_VOICE_CHANNEL_PERMISSION', ownVoice.permission ?? '')
    for (const name of ['GET_SPEAK_RULE', 'GET_POINTS_CONFIG', 'GET_SOCIALCARD_CONFIG'] as const) {
      store.dispatch(name, { islandId, refresh: true }).catch(() => {})
    }
    readFeatures(islandId, uid > 0, isNewest)
    void readInvitation(islandId, uid > 0 && isMember, isNewest)
    if (uid) void readCrowdedChannels(answers.channels, isNewest)
    if (isMember) {
      savedSettings.setIslandLastInfo(islandId)
    } else {
      receiveVisitor(store.state.island.island as Island)
      onVisit()
    }
  }

  /** An address without a channel leads on to one that the user may read, if there is any. */
  async function enter(island: Island, channelList: Channel[]) {
    const { params, query } = navigation.current
    const entrance = params.channelId === '0' ? entranceOf(island, channelList) : undefined
    const path = `/channel/${island.id}/${entrance}`
    if (entrance) await navigation.replace({ path, query }).catch(() => {})
    return entrance
  }

  /** Puts an island on show. The store changes in one go, so that all columns change in one frame. */
  async function show(
    islandId: number,
    { info, channels, groupList: serverGroups, gadgets, gifts }: IslandAnswers,
  ) {
    const { isMember, member, permission = '', hasSubscriptionPack, isGiftsOpen, config, subConfig } = info
    const island: Island = { ...getAuditIslandData(info.island), isMember }
    island.unread = (island.latestContentTimestamp ?? 0) > savedSettings.getIslandLastInfo(islandId).timestamp
    const channelList = sortChannelList({ groupList: serverGroups, list: channels })

    const entrance = await enter(island, channelList)
    if (route.islandId !== islandId) return

    const isOpening = shownIslandId.value !== islandId
    const openId = Number(entrance ?? route.channelId)
    const open = channels.find(({ id }) => id === openId)
    // The view of a text channel that is about to open still has to see how much is new.
    if (open && !(isOpening && open.type === CHANNEL_TYPE.TEXT)) open.countUnreadMessage = 0
    if (isOpening) {
      column.canManageResChannel.value = false
      column.haveDigitalMedal.value = false
      Object.assign(column.invitation, { inviteCode: '', inviteQRCodeText: '' })
      if (!talksIn(islandId)) dropOldMessages(islandId, openId)
    }

    const uid = sessionUid()
    store.commit('UPDATE_CHANNEL_LIST', channelList)
    store.commit('UPDATE_ISLAND', island)
    store.commit('UPDATE_HAS_SUBSCRIPTION_PACK', hasSubscriptionPack)
    store.commit('UPDATE_ISLAND_PERMISSION', permission)
    store.commit('UPDATE_MEMBER', { ...member })
    store.commit('UPDATE_IS_MEMBER', isMember)
    store.commit('UPDATE_IS_OWNER', uid > 0 && uid === island.uid)
    store.commit('UPDATE_GIFT_MAP', Object.fromEntries(gifts.map((gift) => [gift.giftId, gift])))
    store.commit('UPDATE_IS_GIFTSOPEN', isGiftsOpen)
    groupList.value = buildGroups({
      channels,
      gadgets,
      groupList: serverGroups,
      sortConfig: config?.sortConfig,
      foldInfo: savedSettings.getIslandFoldInfo(islandId),
      shown: groupList.value,
    })
    store.commit('UPDATE_GROUP_LIST', [...toRaw(groupList.value)])
    shownIslandId.value = islandId
    switchTopic({ islandId, topic: subConfig ? subConfig.topic + subConfig.subTopic : '' })
    onShown(isOpening)
  }

  function receiveVisitor(island: Island) {
    const { inv, inviteCode } = navigation.current.query
    savedSettings.setIslandInviteCode(island.id, String(inv ?? inviteCode ?? ''))
    if (island.open) return
    const closeCallBack = () => void navigation.push('/channel/discover')
    void openers.showIslandCard({ island, closeCallBack })
  }

  /** Nobody waits for these; until they have answered, and when they fail, the island lacks them. */
  function readFeatures(islandId: number, isSignedIn: boolean, isNewest: () => boolean) {
    if (!isSignedIn) {
      column.canManageResChannel.value = false
    } else {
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
    if (!isOwnMember) return void Object.assign(column.invitation, { inviteCode: '', inviteQRCodeText: '' })
    const reply = await getUserInviteInfo({ islandId }).catch(() => undefined)
    if (!reply || !isNewest()) return
    const { inviteCode = '', inviteQRCodeText = '' } = reply
    Object.assign(column.invitation, { inviteCode, inviteQRCodeText })
  }

  async function readCrowdedChannels(channels: Channel[], isNewest: () => boolean) {
    const crowded = channels.filter(({ voiceMemberCount = 0 }) => voiceMemberCount > LISTED_MEMBERS)
    await Promise.all(crowded.map(({ id }) => readVoiceMembers(column, id, isNewest)))
  }

  /** The live items of an island in which the user talks go on arriving. */
  const talksIn = (islandId: number) =>
    column.voiceChannelId.value > 0 && store.state.voice.islandId === islandId

  function switchTopic(next: typeof topicInfo) {
    const { islandId, topic } = topicInfo
    topicInfo = next
    if (topic !== next.topic && !talksIn(islandId)) bus.$emit('UNSUB_TOPIC', topic)
    void nextTick(() => bus.$emit('SUB_TOPIC', next.topic))
  }

  const refreshData = () => void fetchIslandInfo()

  /** Shows an island that the user has seen before as it was then, and asks what has changed. */
  function openIsland() {
    newest = undefined
    cancelRetry()
    const known = visitedIslands.get(route.islandId)
    isFromMemory = Boolean(known)
    if (!known || shownIslandId.value === route.islandId) return refreshData()
    hasIslandFailed.value = false
    cancelRetry = after(TOPIC_PATIENCE_MS, refreshData)
    void show(route.islandId, known)
  }

  /** Takes an island away again that is gone or closed by now. */
  function forget(islandId: number) {
    visitedIslands.delete(islandId)
    shownIslandId.value = 0
    store.commit('UPDATE_ISLAND', {})
  }

  /** The user's record has come for whom the island was asked for. */
  const isAwaited = () => {
    const { uid } = store.state.user.user
    return uid > 0 && newest?.awaitedUid === uid && newest.islandId === route.islandId
  }

  useBus('UPDATE_ISLAND_INFO', refreshData)
  useBus('LOGIN_SUCCESS', () => isAwaited() || refreshData())
  useBus('MQTT_RECONNECTED_AFTER_LOSS', refreshData)
  useBus('NEWWORK_ONLINE', refreshData)
  /** Who signs in where an island is on show reads it before the broker tells them of changes. */
  let isAhead = false
  watch(
    () => store.state.user.user.uid,
    () => (isAhead = shownIslandId.value > 0 && !isAwaited()),
  )
  useBus('MQTT_TOPIC_SUBSCRIBED', () => {
    const isRead = newest && !isAhead
    isAhead = false
    if (!isRead) return refreshData()
    unread.noteGap()
    if (!newest?.isUnderWay) void unread.recount()
  })
  watch(
    () => store.state.user.user,
    () => {
      if (!isAwaited()) return refreshData()
      newest!.awaitedUid = 0
      if (!newest!.isUnderWay) onVisit()
    },
  )
  watch(() => route.islandId, openIsland, { immediate: true })
  watch(
    () => route.channelId,
    () => {
      const { island, channelList } = store.state.island
      if (island.id === route.islandId) void enter(island as Island, channelList)
    },
  )

  return { fetchIslandInfo, refreshData }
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
