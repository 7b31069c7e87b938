import { computed, onScopeDispose, shallowRef } from 'vue'
import { handleItem, ISLAND_MQTT_SUB_TYPE as type, MIC_OPERATION, switchVoiceUserMicSort } from '@/core/api'
import { bus } from '@/core/bus'
import { VOICE_PATTERN } from '@/core/constants'
import { useRequest } from '@/core/requests'
import { store } from '@/core/store'
import type { ItemHandlers, MqttMessage, VoiceItem } from '@/core/types'

const { voice, user } = store.state
/** A manager asks the user onto the microphone; apart from `uid` the person's fields are the manager's. */
const pending = shallowRef<VoiceItem>()
/** The invitation that the user can answer; it ends with the stay in its channel. */
const invitation = computed(() =>
  pending.value?.channelId === voice.voiceState?.channelId ? pending.value : undefined,
)

function followQueue({ micSortStatus }: VoiceItem) {
  store.commit('SET_VOICE_STATUS', { micSortStatus })
  void store.dispatch('CHANGE_VOICE_ROLE')
}

const handlers: ItemHandlers = {
  [type.voice_invite_user_up_mic]: (item) => (pending.value = item),
  [type.voice_invite_user_up_mic_no_response]({ id }) {
    if (pending.value?.id === id) pending.value = undefined
  },
  [type.voice_down_mic]: followQueue,
  [type.voice_up_mic]: followQueue,
  [type.voice_hands_up]: followQueue,
}

function onItem(item: MqttMessage) {
  const { uid, channelId } = item.msg
  if (uid === user.user.uid && channelId === voice.voiceState?.channelId) handleItem(handlers, item)
}

const { run } = useRequest()

async function answer(accepts: boolean): Promise<void> {
  const { voiceState, voicePattern } = voice
  if (voiceState && voicePattern === VOICE_PATTERN.MEETING) {
    const { channelId, uid: userId } = voiceState
    const status = accepts ? MIC_OPERATION.user_agree_up_mic : MIC_OPERATION.user_reject_up_mic
    const isAnswered = await run(async () => {
      const reply = await switchVoiceUserMicSort({ channelId, userId, status })
      if (!reply.voiceState || voice.voiceState?.channelId !== channelId) return
      store.commit('SET_VOICE_STATUS', reply.voiceState)
      void store.dispatch('CHANGE_VOICE_ROLE')
    })
    if (!isAnswered) return
  }
  pending.value = undefined
}

let panels = 0

/** The user's place in the microphone queue. Both columns have a panel, so one listener serves them all. */
export function useMicQueue() {
  if (panels++ === 0) bus.$on('MQTT_VOICE_CHANNEL_MESSAGE_ARRIVED', onItem)
  onScopeDispose(() => {
    if (--panels > 0) return
    bus.$off('MQTT_VOICE_CHANNEL_MESSAGE_ARRIVED', onItem)
    pending.value = undefined
  })
  return { invitation, answer }
}
