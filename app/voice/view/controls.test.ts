import { effectScope } from 'vue'
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest'
import { getChannelDetail, switchVoiceUserMicSort, updateChannel, type VOICE_ROLE } from '@/core/api'
import { registerOpeners, type ModalOutcome } from '@/core/popups/openers'
import { ADMINISTRATOR, APPLY_MIC, CONNECT, SPEAK, VIEW_CHANNEL } from '@/core/permission'
import { store } from '@/core/store'
import type { Channel } from '@/core/types'
import { CHANNEL_SWITCHES, flipSwitch, isForbidden } from './channel-switches'
import { handButton, useHandRaise } from './hand-raise'
import { switchMicOrAsk } from './speaking'

vi.mock('@/core/api', async (original) => ({
  ...(await original<object>()),
  switchVoiceUserMicSort: vi.fn(),
  updateChannel: vi.fn(async () => ({})),
  getChannelDetail: vi.fn(),
}))
const dispatch = vi.spyOn(store, 'dispatch').mockResolvedValue(undefined as never)

const ME = 7
const HERE = 30
const [audience, handsUp, onMic] = [1, 2, 3]
const channel = (fields: Partial<Channel> = {}): Channel => ({
  id: HERE,
  islandId: 1,
  title: '',
  type: 2,
  ...fields,
})

let modal: ModalOutcome
/** What the user was told and asked. */
const seen: string[] = []
registerOpeners({
  toast: async ({ message }) => void seen.push(message),
  loadingMark: async () => {},
  modal: async ({ content = '' }) => {
    seen.push(`? ${content}`)
    return modal
  },
})

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  seen.length = 0
  modal = {}
  store.commit('SET_VOICE_STATUS', { channelId: HERE, uid: ME, micSortStatus: audience })
  store.commit('SET_VOICE_CHANNEL_PERMISSION', '0')
  store.commit('UPDATE_ISLAND_PERMISSION', '0')
  store.commit('SET_HAS_MIC', true)
})
afterEach(() => vi.useRealTimers())

test.each([
  [audience, false, 0, '举手'],
  [audience, true, 0, '上麦'],
  [audience, false, 10, '举手'],
  [audience, false, 9, '9s'],
  [handsUp, false, 9, '取消'],
  [onMic, true, 0, '下麦'],
  [undefined, false, 0, ''],
])(
  'at place %s of the queue (manager: %s, pause: %s) the button says "%s"',
  (place, manager, pause, text) => {
    expect(handButton(place, manager, pause).text).toBe(text)
  },
)

describe('raising the hand', () => {
  const open = (record = channel()) => effectScope().run(() => useHandRaise({ channel: record }))!
  const press = async ({ raiseHand }: ReturnType<typeof open>, times = 1) => {
    for (let click = 0; click < times; click++) raiseHand()
    await vi.advanceTimersByTimeAsync(200)
  }
  const answer = (micSortStatus: number) =>
    vi.mocked(switchVoiceUserMicSort).mockResolvedValueOnce({
      voiceState: { channelId: HERE, uid: ME, micSortStatus: micSortStatus as typeof VOICE_ROLE.audience },
    })
  const asked = () => vi.mocked(switchVoiceUserMicSort).mock.calls.map(([{ status }]) => status)

  it('counts a burst of clicks once, and after a hand that came down there is a pause', async () => {
    const hand = open()
    answer(handsUp)
    await press(hand, 3)
    answer(audience)
    await press(hand)
    expect(asked()).toEqual([2, 1])
    await vi.advanceTimersByTimeAsync(1000)
    expect(hand.button.value.text).toMatch(/^[89]s$/)
    await press(hand)
    expect(asked()).toEqual([2, 1])
    await vi.advanceTimersByTimeAsync(10_000)
    answer(handsUp)
    await press(hand)
    expect(asked()).toEqual([2, 1, 2])
  })

  it('is up to administrators alone where the channel forbids it', async () => {
    const hand = open(channel({ deny: APPLY_MIC.toString(16) }))
    await press(hand)
    expect([asked(), seen]).toEqual([[], ['当前频道管理员已禁止成员举手']])
    // Whoever is on the microphone already may leave it.
    store.commit('SET_VOICE_STATUS', { micSortStatus: onMic })
    answer(audience)
    await press(hand)
    expect(asked()).toEqual([1])
    store.commit('UPDATE_ISLAND_PERMISSION', ADMINISTRATOR.toString(16))
    answer(handsUp)
    await press(hand)
    expect(asked()).toEqual([1, 2])
  })
})

describe('the microphone of somebody who may not speak', () => {
  const FREE = 1
  const MEETING = 2
  it.each([
    ['in free mode', FREE, audience, false, '管理员已禁止你打开麦克风', 0],
    ['with a raised hand', MEETING, handsUp, false, '管理员尚未同意你的举手申请', 0],
    [
      'in the audience',
      MEETING,
      audience,
      false,
      '? 当前处于会议模式下，需自行举手，管理员同意后即可开麦',
      1,
    ],
    ['who is a manager', MEETING, audience, true, '? 当前处于会议模式下，管理员需要上麦才能发言', 1],
  ])('%s', async (_, pattern, micSortStatus, isManager, told, raised) => {
    store.commit('_SET_VOICE_PATTERN', pattern)
    store.commit('SET_VOICE_STATUS', { micSortStatus })
    const raiseHand = vi.fn()
    await switchMicOrAsk(isManager, raiseHand)
    expect([seen, raiseHand.mock.calls.length, dispatch.mock.calls.length]).toEqual([[told], 0, 0])
    modal = { confirm: true }
    await switchMicOrAsk(isManager, raiseHand)
    expect(raiseHand).toHaveBeenCalledTimes(raised)
  })
})

describe('what an administrator forbids everybody', () => {
  const [silence] = CHANNEL_SWITCHES
  const masks = { allow: (CONNECT | SPEAK).toString(16), deny: APPLY_MIC.toString(16) }

  it('asks first, and takes the permission away from what is allowed by then', async () => {
    await flipSwitch(channel(masks), silence!)
    expect(updateChannel).not.toHaveBeenCalled()
    modal = { confirm: true }
    const now = { ...masks, deny: (APPLY_MIC | VIEW_CHANNEL).toString(16) }
    vi.mocked(getChannelDetail).mockResolvedValue({ channel: channel(now) })
    await flipSwitch(channel(masks), silence!)
    const deny = (APPLY_MIC | VIEW_CHANNEL | SPEAK).toString(16)
    const saved = { islandId: 1, channelId: HERE, allow: CONNECT.toString(16), deny }
    expect(updateChannel).toHaveBeenCalledExactlyOnceWith(saved)
    expect(isForbidden({ deny }, silence!)).toBe(true)
  })

  it('gives it back without a question', async () => {
    const silent = channel({ allow: '0', deny: SPEAK.toString(16) })
    vi.mocked(getChannelDetail).mockResolvedValue({ channel: silent })
    await flipSwitch(silent, silence!)
    expect(vi.mocked(updateChannel).mock.calls[0]![0]).toMatchObject({ allow: SPEAK.toString(16), deny: '0' })
    expect(seen).toEqual(['保存成功'])
  })
})
