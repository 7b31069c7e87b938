import { afterEach, beforeEach, describe, expect, it, vi, type MockInstance } from 'vitest'
import { ISLAND_MQTT_SUB_TYPE as type } from '../api'
import { bus, type BusEvent } from '../bus'
import type { MqttMessage } from '../types'
import { onMessageArrived$ } from './dispatch'

const encode = (value: unknown) => Buffer.from(Buffer.from(JSON.stringify(value)).toString('base64'))
const arrive = (...items: unknown[]) => onMessageArrived$('island', encode(items))
const island = (subType: number, msg: object = {}) => ({ baseType: 3, subType, msg })
const chat = (id: number) => ({ baseType: 1, subType: 1, msg: { id, conversationId: 1, senderUid: 2 } })

let emit: MockInstance<typeof bus.$emit>
const raised = () => emit.mock.calls.map(([event]) => event)

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  emit = vi.spyOn(bus, '$emit')
})
afterEach(() => void vi.restoreAllMocks())

const channelEvents: BusEvent[] = ['MQTT_CHANNEL_MESSAGE_ARRIVED', 'MQTT_CHANNEL_DETAIL']
it.each<[number, BusEvent[]]>([
  [type.chat, channelEvents],
  [9000, channelEvents],
  [type.airdrop_open, channelEvents],
  [type.join_voice_channel, ['MQTT_VOICE_CHANNEL_MESSAGE_ARRIVED']],
  [type.voice_user_mic_invalid, ['MQTT_VOICE_CHANNEL_MESSAGE_ARRIVED']],
  [type.voice_toast, ['MQTT_VOICE_CHANNEL_MESSAGE_ARRIVED']],
  [type.voice_tag_change, ['MQTT_VOICE_TAG_CHANGE']],
  [type.group_apply_notice, ['GROUP_APPLY_NOTICE']],
  [type.give_gifts, ['MQTT_UPDATE_MSG_GIFTS']],
  [type.user_punishment_remove_msg, ['EVENTBUS_USER_PUNISHMENT_REMOVE_MSG']],
  [type.close_social_card, ['ISLAND_CHANGE_SOCIAL_CARD']],
  [type.user_permission_change, ['ISLAND_OR_USER_PERMISSION_CHANGE', ...channelEvents]],
])('raises for island sub-type %i: %j', (subType, events) => {
  const item = island(subType, { uid: 1 })
  arrive(item)
  expect(emit.mock.calls).toEqual(events.map((event) => [event, item]))
})

it('has a 0 where the service leaves out that a microphone or a speaker is off', () => {
  arrive(island(type.switch_mic_status, { uid: 1 }), island(type.switch_speak_status, { uid: 1 }))
  arrive(island(type.switch_mic_status, { uid: 1, micStatus: 1 }), island(type.voice_up_mic))
  const items = emit.mock.calls.map(([, item]) => (item as MqttMessage).msg)
  expect(items).toEqual([{ uid: 1, micStatus: 0 }, { uid: 1, spkStatus: 0 }, { uid: 1, micStatus: 1 }, {}])
})

it('asks for the logs without a payload', () => {
  arrive(island(type.need_user_upload_log))
  expect(emit.mock.calls).toEqual([['MQTT_NEED_UPLOAD_USER_LOG']])
})

describe('private chat', () => {
  it('skips a message that comes twice in a row, and nothing after it', () => {
    arrive(chat(1), chat(2))
    arrive(chat(2), island(type.system))
    arrive(chat(1))
    const both: BusEvent[] = ['CHAT_MESSAGE', 'CONVERSATION_MESSAGE']
    expect(raised()).toEqual([...both, ...both, ...channelEvents, ...both])
  })

  it('hands over recalls, read marks and private channel messages', () => {
    const items = [2, 3, 301, 999].map((subType) => ({ baseType: 1, subType, msg: { conversationId: 5 } }))
    arrive(...items, { baseType: 2, subType: 1, msg: {} }, { baseType: 77, subType: 1, msg: {} })
    expect(emit.mock.calls.slice(0, 3)).toEqual([
      ['RECALL_CHAT_MESSAGE', { conversationId: 5 }],
      ['READ_CHAT_MESSAGE', { conversationId: 5 }],
      ['MQTT_CHANNEL_PRIVATE_MESSAGE_ARRIVED', items[2]],
    ])
    expect(raised().slice(3)).toEqual(['MQTT_LIVE_MESSAGE_ARRIVED'])
  })
})

describe('faults', () => {
  it('passes over an item that cannot be read and a listener that throws', () => {
    const broken = () => {
      throw new Error('broken view')
    }
    const heard = vi.fn()
    bus.$on('MQTT_CHANNEL_MESSAGE_ARRIVED', broken)
    bus.$on('MQTT_CHANNEL_MESSAGE_ARRIVED', heard)
    arrive(null, 'text', island(type.system))
    expect(heard).toHaveBeenCalledOnce()
    bus.$off('MQTT_CHANNEL_MESSAGE_ARRIVED')
  })

  it.each([
    ['no Base64', Buffer.from('***')],
    ['no UTF-8', Buffer.from(Buffer.from([0x5b, 0xff, 0x5d]).toString('base64'))],
    ['no JSON', Buffer.from(btoa('[{'))],
    ['no list', encode({ baseType: 3, subType: 2, msg: {} })],
  ])('drops a payload that is %s', (_fault, payload) => {
    onMessageArrived$('island', payload)
    expect(emit).not.toHaveBeenCalled()
  })

  it('logs the arrival of the token notice, never its content', () => {
    onMessageArrived$('$SYS/tokenInvalidNotice', Buffer.from('{"token":"secret"}'))
    expect(emit).not.toHaveBeenCalled()
    expect(JSON.stringify(vi.mocked(console.warn).mock.calls)).not.toContain('secret')
  })
})

it('reads text beyond ASCII', () => {
  arrive(island(type.system, { text: '你好 🎮' }))
  expect(emit.mock.calls[0]![1]).toMatchObject({ msg: { text: '你好 🎮' } })
})
