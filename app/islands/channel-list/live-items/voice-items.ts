import { watch } from 'vue'
import { handleItem, ISLAND_MQTT_SUB_TYPE } from '@/core/api'
import { bus, useBus } from '@/core/bus'
import { IS_TEST, SOUND_EFFECT_TYPE, VOICE_PATTERN } from '@/core/constants'
import { useTimers } from '@/core/page/lifetime'
import { store } from '@/core/store'
import type { Channel, ItemHandlers, VoiceItem } from '@/core/types'
import { getPlayAnimateAudioByStorage, playAnimateAudio, toast } from '@/core/utils/feedback'
import type { Column } from '../column'
import { readVoiceMembers } from '../loading/extras'
import { findMember, letGo, moveBack, moveInQueue, takeIn } from './voice-members'

/** Above the first count the sounds of others coming and going stop; below the second they come back. */
const CROWD = IS_TEST ? { from: 5, until: 3 } : { from: 50, until: 30 }
const REREAD_DELAY = 1000

const type = ISLAND_MQTT_SUB_TYPE

/** Keeps the members of the island's voice channels current, with the sounds of their coming and going. */
export function useVoiceItems(column: Column, refreshData: () => void) {
  const { findChannel, listedMembers, voiceChannelId, route } = column
  const { after } = useTimers()
  const { voice } = store.state

  /** The user closed the notice that the sounds are off. */
  let notificationClosed = false
  let isBarShown = false

  const isOwnUid = (uid: number) => uid === store.state.user.user.uid
  const isOwnChannel = ({ id }: Channel) => id === voiceChannelId.value
  const wants = (sound: 'USER_JOIN_VOICE' | 'USER_LEFT_VOICE') =>
    Boolean(getPlayAnimateAudioByStorage(SOUND_EFFECT_TYPE[sound]))

  const isHeard = (channel: Channel, uid: number) =>
    !isOwnUid(uid) &&
    isOwnChannel(channel) &&
    voice.otherUserVoice !== false &&
    channel.voicePattern !== VOICE_PATTERN.MEETING

  function showBar() {
    isBarShown = true
    bus.$emit('SET_NOTIFICATION', {
      type: 'info',
      message: '你当前语音频道人数过多，已为你自动关闭其他用户加入离开音效',
      hasBtn: '仍然打开',
      btnClick() {
        hideBar()
        store.commit('SET_OTHER_USER_JOIN_VOICE', true)
      },
      closeClick() {
        isBarShown = false
        notificationClosed = true
      },
    })
  }

  /** The island has one bar, which may be showing something else by now. */
  function hideBar() {
    if (isBarShown) bus.$emit('SET_NOTIFICATION', false)
    isBarShown = false
  }

  function onJoin(channel: Channel, joiner: VoiceItem) {
    const isHeardNow = isHeard(channel, joiner.uid)
    if (!takeIn(channel, joiner, findChannel)) return
    if (isHeardNow && wants('USER_JOIN_VOICE')) playAnimateAudio('user_join_voice')

    const isCrowded = (channel.voiceMemberCount ?? 0) > CROWD.from
    if (isCrowded && isOwnUid(joiner.uid)) {
      notificationClosed = false
      store.commit('SET_OTHER_USER_JOIN_VOICE', false)
    } else if (isCrowded && isOwnChannel(channel) && !voice.otherUserVoice && !notificationClosed) {
      store.commit('SET_OTHER_USER_JOIN_VOICE', false)
    }
    if (!wants('USER_JOIN_VOICE')) hideBar()
    else if (voice.otherUserVoice === false && !notificationClosed) showBar()
  }

  function onQuit(channel: Channel, { uid }: VoiceItem) {
    const isHeardNow = isHeard(channel, uid)
    if (letGo(channel, uid) && isHeardNow && wants('USER_LEFT_VOICE')) playAnimateAudio('user_left_voice')

    const isCalm = isOwnChannel(channel) && (channel.voiceMemberCount ?? 0) < CROWD.until
    if (isOwnUid(uid) || isCalm) store.commit('SET_OTHER_USER_JOIN_VOICE', null)
    if (isOwnUid(uid) || isCalm || !wants('USER_LEFT_VOICE')) hideBar()
  }

  function onMoveFailed(channel: Channel, { uid, nickName, operationUid = 0, errMsg }: VoiceItem) {
    if (!isOwnUid(operationUid)) return
    moveBack(channel, uid, findChannel)
    toast(errMsg || `移动失败，${nickName}Kivo可能在后台运行，需要对方打开Kivo才可移动语音频道`)
  }

  const handlers: ItemHandlers<[Channel]> = {
    [type.join_voice_channel]: onJoin,
    [type.quit_voice_channel]: onQuit,
    [type.switch_mic_status](channel, { uid, micStatus }) {
      const member = findMember(channel, uid)
      if (!member) return
      member.micStatus = micStatus
      if (micStatus === 0) store.commit('OTHER_USER_MUTE', uid)
    },
    [type.switch_speak_status](channel, { uid, spkStatus }) {
      const member = findMember(channel, uid)
      if (member) member.spkStatus = spkStatus
    },
    [type.voice_user_can_speak](channel, { uid, type: isForbidden }) {
      const member = findMember(channel, uid)
      if (member) member.canSpeak = isForbidden !== 1
    },
    [type.voice_move_member_fail]: onMoveFailed,
    [type.voice_down_mic]: moveInQueue,
    [type.voice_up_mic]: moveInQueue,
    [type.voice_hands_up]: moveInQueue,
    [type.voice_pattern_change]: refreshData,
  }

  useBus('MQTT_VOICE_CHANNEL_MESSAGE_ARRIVED', (item) => {
    const channel = findChannel(item.msg.channelId || item.msg.id)
    if (channel) handleItem(handlers, item, channel)
  })
  useBus('MQTT_VOICE_TAG_CHANGE', ({ msg }) => {
    const { islandId, uid, voiceTagIds, voiceTagTitle, voiceTagColor } = msg
    if (islandId !== route.islandId) return
    for (const member of listedMembers()) {
      if (member.uid === uid) Object.assign(member, { voiceTagIds, voiceTagTitle, voiceTagColor })
    }
  })
  useBus('UPDATE_ISLAND_MEMBER', ({ userId, data }) => {
    if (!userId || !data) return
    for (const member of listedMembers()) {
      if (member.uid !== Number(userId)) continue
      const known = Object.entries(data).filter(([name]) => Object.hasOwn(member, name))
      Object.assign(member, Object.fromEntries(known))
    }
  })

  let cancelReread = () => {}
  useBus('REFRESH_VOICE_CHANNEL_MEMBER_LIST', () => {
    cancelReread()
    cancelReread = after(REREAD_DELAY, () => {
      if (voiceChannelId.value) void readVoiceMembers(column, voiceChannelId.value)
    })
  })

  watch(
    () => voice.speakers,
    (speakers) => {
      if (voice.islandId !== route.islandId) return
      for (const member of findChannel(voiceChannelId.value)?.voiceMemberList ?? []) {
        member.isTalking = speakers.includes(member.uid)
      }
    },
  )
}
