import { ref, watch } from 'vue'
import { getMaxLevelRoleMemberCount, ISLAND_MQTT_SUB_TYPE, listIslandMembers } from '@/core/api'
import { useBus } from '@/core/bus'
import { latest } from '@/core/requests'
import { store } from '@/core/store'
import { createMemberRows } from './member-rows'

const PAGE_SIZE = 50
/** While a first page is on its way, no second one of the same island starts for so long. */
const GUARD_TIME = 2000

/** Loads the members of the shown island page by page, and follows those who come, go and change. */
export function useMembers(place: { readonly islandId: number }) {
  const members = createMemberRows()
  const isInit = ref(false)
  const isLoading = ref(false)
  const hasFailed = ref(false)
  const request = latest()
  let opening = { islandId: 0, until: 0 }

  /** The rows stay until the first page replaces them. */
  async function load() {
    const { islandId } = place
    const { uid } = store.state.user.user
    if (!islandId || !uid || (opening.islandId === islandId && Date.now() < opening.until)) return
    const own = (opening = { islandId, until: Date.now() + GUARD_TIME })
    hasFailed.value = false
    isLoading.value = false
    try {
      const reply = await request.run(() =>
        Promise.all([
          getMaxLevelRoleMemberCount({ islandId }),
          listIslandMembers({ islandId, pageToken: '', size: PAGE_SIZE }),
        ]),
      )
      if (!reply) return
      const [roles, page] = reply.value
      members.restart(page, roles.list)
      isInit.value = true
      const me = page.list.find((member) => member.uid === uid)
      store.commit('SET_NICKNAME_COLOR_ROLE_ID', me?.customColorRoleId ?? 0)
    } catch {
      hasFailed.value = !isInit.value
    } finally {
      own.until = 0
    }
  }

  async function more() {
    if (isLoading.value || !members.pageToken() || Date.now() < opening.until) return
    isLoading.value = true
    try {
      const fields = { islandId: place.islandId, pageToken: members.pageToken(), size: PAGE_SIZE }
      const reply = await request.run(() => listIslandMembers(fields))
      if (!reply) return
      members.append(reply.value)
      isLoading.value = false
    } catch {
      isLoading.value = false
    }
  }

  watch(
    () => place.islandId,
    () => {
      request.cancel()
      opening.until = 0
      isInit.value = false
      members.clear()
      void load()
    },
    { immediate: true },
  )

  const type = ISLAND_MQTT_SUB_TYPE
  useBus('UPDATE_ISLAND_MEMBER', ({ userId = 0, data = {}, subType, reInit }) => {
    if (reInit) return void load()
    if (subType === type.member_join) members.join(userId, data)
    else if (subType === type.member_quit) members.quit(userId, data)
    else if (subType === undefined || subType === type.member_update) members.update(userId, data)
  })
  useBus('UPDATE_MEMBER_ONLINE_STATE', ({ userId, data }) => {
    if (Number(data.islandId) === place.islandId) members.changeOnlineState(userId, data)
  })
  useBus('UPDATE_MEMBER_PLAYING_GAME', ({ userId, data }) =>
    members.update(userId, { ...data, playingGame: String(data.playingGame ?? '') }),
  )
  useBus('MQTT_VOICE_CHANNEL_MESSAGE_ARRIVED', ({ subType, msg }) => {
    if (Number(msg.islandId) !== place.islandId || !store.state.user.showVoiceChannel) return
    const uid = Number(msg.uid)
    if (subType === type.quit_voice_channel) members.update(uid, { voiceChannelName: '' })
    if (subType !== type.join_voice_channel) return
    const channel = store.state.island.channelList.find(({ id }) => id === Number(msg.channelId))
    if (channel) members.update(uid, { voiceChannelName: channel.title })
  })

  return { members, isInit, isLoading, hasFailed, load, more }
}
