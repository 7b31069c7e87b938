import { ISLAND_MQTT_SUB_TYPE, MQTT_BASE_TYPE, PRIVATE_CHAT_SUB_TYPE } from '../api'
import { bus, type BusEvents } from '../bus'
import { applyMqttMessageToCache } from '../messages/message-cache'
import { privateAnswers } from '../messages/private-answers'
import { checkFields, isRecord } from '../requests/records'
import type { BrokerItem, ChatMessage, MqttMessage, PrivateItem } from '../types'
import { newChatMessageArrived$ } from './conversations'

/** On this topic the broker tells that the connection's token has expired. */
const TOKEN_NOTICE_TOPIC = '$SYS/tokenInvalidNotice'

type ItemEvent = {
  [K in keyof BusEvents]: BusEvents[K] extends [item: MqttMessage] ? K : never
}[keyof BusEvents]

const CHANNEL_EVENTS: ItemEvent[] = ['MQTT_CHANNEL_MESSAGE_ARRIVED', 'MQTT_CHANNEL_DETAIL']
const PERMISSION_EVENTS: ItemEvent[] = ['ISLAND_OR_USER_PERMISSION_CHANGE', ...CHANNEL_EVENTS]

const type = ISLAND_MQTT_SUB_TYPE

const VOICE_SUB_TYPES = new Set<number>([
  type.join_voice_channel,
  type.quit_voice_channel,
  type.switch_mic_status,
  type.voice_move_member,
  type.voice_move_member_success,
  type.voice_move_member_fail,
  type.switch_speak_status,
  type.voice_down_mic,
  type.voice_up_mic,
  type.voice_hands_up,
  type.voice_invite_user_up_mic,
  type.voice_invite_user_up_mic_no_response,
  type.voice_invite_user_up_mic_user_reject,
  type.voice_hands_up_admin_reject,
  type.voice_pattern_change,
  type.start_report_tower_user_speak_status,
  type.stop_report_tower_user_speak_status,
  type.voice_invite_user_open_mic,
  type.voice_user_reject_open_mic,
  type.voice_user_can_speak,
  type.voice_user_mic_invalid,
  type.voice_toast,
])

/** The events of other island sub-types; one that is not listed raises the channel events. */
const islandEvents = new Map<number, ItemEvent[]>([
  [type.voice_tag_change, ['MQTT_VOICE_TAG_CHANGE']],
  [type.group_apply_notice, ['GROUP_APPLY_NOTICE']],
  [type.give_gifts, ['MQTT_UPDATE_MSG_GIFTS']],
  [type.user_punishment_remove_msg, ['EVENTBUS_USER_PUNISHMENT_REMOVE_MSG']],
  [type.open_social_card, ['ISLAND_CHANGE_SOCIAL_CARD']],
  [type.close_social_card, ['ISLAND_CHANGE_SOCIAL_CARD']],
  [type.island_permission_change, PERMISSION_EVENTS],
  [type.user_permission_change, PERMISSION_EVENTS],
])

let lastPrivateMessageId: ChatMessage['id'] = 0

function handlePrivateItem(item: PrivateItem) {
  switch (item.subType) {
    case PRIVATE_CHAT_SUB_TYPE.chat:
      if (item.msg.id === lastPrivateMessageId) return
      lastPrivateMessageId = item.msg.id
      return newChatMessageArrived$(item.msg)
    case PRIVATE_CHAT_SUB_TYPE.recallMsg:
      return bus.$emit('RECALL_CHAT_MESSAGE', item.msg)
    case PRIVATE_CHAT_SUB_TYPE.readMsg:
      return bus.$emit('READ_CHAT_MESSAGE', item.msg)
    case PRIVATE_CHAT_SUB_TYPE.channelsPrivateChat:
      privateAnswers.keep(item.msg)
      return bus.$emit('MQTT_CHANNEL_PRIVATE_MESSAGE_ARRIVED', item)
  }
}

function handleIslandItem(item: MqttMessage) {
  applyMqttMessageToCache(item)
  // The service may leave out a 0.
  if (item.subType === type.switch_mic_status) item.msg.micStatus ??= 0
  if (item.subType === type.switch_speak_status) item.msg.spkStatus ??= 0
  if (item.subType === type.delete_chat) privateAnswers.forget(item.msg)
  if (VOICE_SUB_TYPES.has(item.subType)) return bus.$emit('MQTT_VOICE_CHANNEL_MESSAGE_ARRIVED', item)
  if (item.subType === type.need_user_upload_log) return bus.$emit('MQTT_NEED_UPLOAD_USER_LOG')
  // The compiler can't tell that `islandEvents` gives each event only items of its own type.
  for (const event of islandEvents.get(item.subType) ?? CHANNEL_EVENTS) bus.$emit(event, item as never)
}

function handleItem(item: BrokerItem) {
  if (item.baseType === MQTT_BASE_TYPE.privateChat) handlePrivateItem(item as PrivateItem)
  else if (item.baseType === MQTT_BASE_TYPE.live) bus.$emit('MQTT_LIVE_MESSAGE_ARRIVED', item)
  else if (item.baseType === MQTT_BASE_TYPE.islandChannel) handleIslandItem(item as MqttMessage)
}

const utf8 = new TextDecoder('utf-8', { fatal: true })

/** The items of a payload: the Base64 text of the UTF-8 text of a JSON list. */
function decode(payload: Uint8Array): BrokerItem[] {
  const binary = atob(utf8.decode(payload))
  const bytes = new Uint8Array(binary.length)
  for (let index = 0; index < binary.length; index++) bytes[index] = binary.charCodeAt(index)
  const items: unknown = JSON.parse(utf8.decode(bytes))
  if (!Array.isArray(items)) throw new TypeError('the payload is not a list')
  return checkFields(items)
    .filter(isRecord)
    .map((item: BrokerItem) => ({ ...item, msg: isRecord(item.msg) ? item.msg : {} }))
}

function handleSafely(item: BrokerItem) {
  try {
    handleItem(item)
  } catch (error) {
    console.error('a broker item could not be handled', error)
  }
}

/**
 * Hands the items of a broker message to their listeners; `gather` decides when. What can't be read is logged and
 * passed over.
 */
export function onMessageArrived$(
  topic: string,
  payload: Uint8Array,
  gather = (work: () => void) => work(),
): void {
  if (topic === TOKEN_NOTICE_TOPIC) return console.warn('the broker announced an invalid token')
  let items: BrokerItem[] = []
  try {
    items = decode(payload)
  } catch (error) {
    console.error('a broker payload could not be read', error)
  }
  for (const item of items) gather(() => handleSafely(item))
}
