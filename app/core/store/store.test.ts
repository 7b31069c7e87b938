import { beforeEach, describe, expect, it, vi } from 'vitest'
import * as api from '../api'
import { savedSettings } from '../storage'
import type { Role, SpeakRule } from '../types'
import type { EmojiGroup } from './emoji'
import { createStore } from './frame'
import { store } from './index'

vi.mock('../api', () => ({
  getIsland: vi.fn(),
  getIslandExpressions: vi.fn(),
  getJoinedIslandExpressions: vi.fn(),
  getPointsBaseInfo: vi.fn(),
  getSpeakRule: vi.fn(),
}))
const service = vi.mocked(api)
const { state, getters } = store

const rule = (fields: Partial<SpeakRule>): SpeakRule => ({
  link: 0,
  share: 0,
  twoDimensional: 1,
  shieldingWordState: 0,
  shieldingWord: '[]',
  memberList: '[]',
  identityGroup: '[]',
  ...fields,
})

/** A reply that the test gives when it likes. */
function held<T>() {
  let give!: (value: T) => void
  const reply = new Promise<T>((resolve) => (give = resolve))
  return { reply, give }
}

beforeEach(() => {
  vi.resetAllMocks()
  localStorage.clear()
})

it('refuses two modules that give one name to the same kind of thing', () => {
  const module = { state: () => ({}), mutations: { SET_IT() {} }, actions: {}, getters: {} }
  const empty = { ...module, mutations: {} }
  const others = { message: empty, emoji: empty, island: empty, common: empty, imageUpload: empty }
  const modules = { user: module, voice: module, ...others }
  expect(() => createStore(modules)).toThrow('SET_IT')
})

describe('pictures with QR codes', () => {
  const role = { id: 7, title: 'role' } as Role
  it.each([
    { who: 'everybody without a rule', speakRule: rule({ twoDimensional: 0 }), refused: false },
    { who: 'an ordinary member', refused: true },
    {
      who: 'a member whose id only begins an exempt one',
      speakRule: rule({ memberList: '[123]' }),
      refused: true,
    },
    { who: 'an exempt member', speakRule: rule({ memberList: '["12"]' }), refused: false },
    {
      who: 'a member with an exempt role',
      speakRule: rule({ identityGroup: '[7]' }),
      roles: [role],
      refused: false,
    },
    { who: 'a member without roles', speakRule: rule({ identityGroup: '[7]' }), refused: true },
    { who: 'an administrator', permission: '8', refused: false },
  ])('are refused to $who: $refused', ({ speakRule = rule({}), permission = '0', roles, refused }) => {
    store.commit('UPDATE_SPEAK_RULE', speakRule)
    store.commit('UPDATE_ISLAND_PERMISSION', permission)
    store.commit('UPDATE_MEMBER', { uid: 12, roles })
    expect(getters.cantQrcode).toBe(refused)
  })
})

describe('the open island', () => {
  it('is remembered, with the channel that a member had selected', () => {
    localStorage.setItem('token', 't')
    store.commit('UPDATE_ISLAND', { id: 3, title: 'old', auditTitle: 'new' })
    expect(state.island.island.title).toBe('new')
    store.commit('UPDATE_IS_MEMBER', false)
    store.commit('UPDATE_CHANNEL', { id: 30, islandId: 3 })
    expect(savedSettings.getLastSelectedTextChannelId(3)).toBeUndefined()
    store.commit('UPDATE_IS_MEMBER', true)
    store.commit('UPDATE_CHANNEL', { id: 31, islandId: 3 })
    expect(savedSettings.getLastSelectedTextChannelId(3)).toBe(31)
    expect([savedSettings.getLastIslandId(), savedSettings.getLastChannelId()]).toEqual([3, 31])
  })

  it('is not replaced by the late reply for an island that was left', async () => {
    store.commit('UPDATE_ISLAND', { id: 3, title: 'left' })
    const { reply, give } = held<Awaited<ReturnType<typeof api.getIsland>>>()
    service.getIsland.mockReturnValue(reply)
    await store.dispatch('FETCH_ISLAND_INFO', { islandId: 3 })
    store.commit('UPDATE_ISLAND', { id: 4, title: 'open' })
    give({ island: { id: 3, title: 'late' }, isMember: true, hasSubscriptionPack: false })
    await new Promise((resolve) => setTimeout(resolve))
    expect(state.island.island.title).toBe('open')
  })

  it('keeps its own rule when the reply for the island before comes last', async () => {
    const late = rule({ link: 1 })
    const { reply, give } = held<SpeakRule>()
    service.getSpeakRule.mockReturnValueOnce(reply)
    const before = store.dispatch('GET_SPEAK_RULE', { islandId: 3, refresh: true })
    service.getSpeakRule.mockRejectedValueOnce(new Error('refused'))
    await store.dispatch('GET_SPEAK_RULE', { islandId: 4, refresh: true })
    give(late)
    expect(await before).toEqual(late)
    expect(state.island.speakRule).toEqual(rule({ twoDimensional: 0 }))
  })

  it('asks for its points once, until a refresh', async () => {
    const points = { pointsConfig: { pointName: 'p', open: 1 }, pointsInfo: { totalPoint: 1 } }
    service.getPointsBaseInfo.mockResolvedValue(points as never)
    await store.dispatch('GET_POINTS_CONFIG', { islandId: 3, refresh: true })
    expect(await store.dispatch('GET_POINTS_CONFIG', { islandId: 4 })).toEqual(points)
    expect(service.getPointsBaseInfo).toHaveBeenCalledOnce()
    expect(await store.dispatch('GET_POINTS_CONFIG', {})).toBeNull()
  })
})

describe('emoji of an island', () => {
  const group = (id: number): EmojiGroup => ({ id, title: `pack ${id}`, coverUrl: '', emojiList: null })

  it('reach their own pack, even when the packs have moved meanwhile', async () => {
    store.commit('SET_EMOJI_GROUP', [group(1), group(2)])
    const resourceInfo = '{"resourceUrl":"https://elsewhere.example/a.png","width":9}'
    service.getIslandExpressions.mockResolvedValue({
      list: [{ id: 5, sort: 1, status: 1, resourceInfo }],
    } as never)
    const loading = store.dispatch('GET_EMOJI_BY_ISLAND', 1)
    store.commit('SET_EMOJI_GROUP', [group(2), group(1)])
    const list = await loading
    expect(list).toMatchObject([{ id: 5, width: 9, useType: 1, coverUrl: 'https://elsewhere.example/a.png' }])
    expect(state.emoji.emojiGroup.map(({ emojiList }) => emojiList)).toEqual([null, list])
  })

  it('stay when the packs are read again, and the newest question counts', async () => {
    store.commit('SET_EMOJI_GROUP', [{ ...group(1), emojiList: [] }])
    const { reply, give } = held<{ list: EmojiGroup[] }>()
    service.getJoinedIslandExpressions.mockReturnValueOnce(reply as never)
    const before = store.dispatch('INIT_EMOJI_GROUP')
    service.getJoinedIslandExpressions.mockResolvedValueOnce({ list: [group(2), group(1)] } as never)
    await store.dispatch('INIT_EMOJI_GROUP')
    give({ list: [group(1)] })
    await before
    expect(state.emoji.emojiGroup).toEqual([group(2), { ...group(1), emojiList: [] }])
  })

  it('are none for an island without a pack', async () => {
    expect(await store.dispatch('GET_EMOJI_BY_ISLAND', 99)).toEqual([])
    expect(service.getIslandExpressions).not.toHaveBeenCalled()
  })
})

it('knows which messages are being sent and how far they are', () => {
  store.commit('ADD_MESSAGE_SENDING_TK', 'a')
  store.commit('ADD_MESSAGE_SENDING_TK', 'a')
  store.commit('REMOVE_MESSAGE_SENDING_TK', 'a')
  expect(getters.CHECK_MESSAGE_SENDING_TK('a')).toBe(true)
  store.commit('REMOVE_MESSAGE_SENDING_TK', 'a')
  expect(getters.CHECK_MESSAGE_SENDING_TK('a')).toBe(false)

  store.commit('SET_MESSAGE_PROGRESS_TK', { tk: 'a', percent: 40 })
  expect(getters.GET_MESSAGE_PROGRESS_TK('a')).toBe(40)
  store.commit('SET_MESSAGE_PROGRESS_TK', { tk: 'a', percent: 0 })
  expect(getters.GET_MESSAGE_PROGRESS_TK('a')).toBeUndefined()
})

it('shows no running game once the last one has ended', () => {
  vi.spyOn(console, 'log').mockImplementation(() => {})
  const game = { id: 12, title: 'game', time: 1 }
  store.commit('UPDATE_PLAYING_GAME', {
    gameList: [game],
    showGameId: '12',
    showGameType: 1,
    isUserSelected: true,
  })
  store.commit('UPDATE_PLAYING_GAME', { showGameName: 'name' })
  expect(state.common.playingGame).toMatchObject({ showGameId: 12, isUserSelected: true, gameList: [game] })
  store.commit('UPDATE_PLAYING_GAME', { gameList: [], showGameId: 0, showGameName: '' })
  expect(state.common.playingGame).toMatchObject({ showGameId: 0, isUserSelected: false, gameList: [] })
})

it('remembers which keys send a message', () => {
  const restored = () => {
    store.commit('UPDATE_SEND_MSG_WITH_CTRL_AND_ENTER')
    return state.common.sendMsgWithCtrlAndEnter
  }
  store.commit('UPDATE_SEND_MSG_WITH_CTRL_AND_ENTER', true)
  expect(restored()).toBe(true)
  store.commit('UPDATE_SEND_MSG_WITH_CTRL_AND_ENTER', false)
  expect(restored()).toBe(false)
})
