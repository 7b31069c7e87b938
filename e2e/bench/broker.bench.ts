/*
 * Times how long the client takes to decode and dispatch a stream of broker items, and beside it
 * how long bare decoding of the same bytes takes. The second time is a yardstick for the speed of
 * the machine. Both run over the same payloads in each round, and the medians of the rounds are
 * returned.
 */
import { ISLAND_MQTT_SUB_TYPE as type } from '@/core/api/broker-items'
import type { ChannelMessage } from '@/core/types'
import type { Figure } from '../../dev/run/bench'
import { median } from './frames'

const ITEMS = 10_000
const CHANNELS = 40
const LISTENERS = 5
const ROUNDS = 9

/**
 * Everything varies with the id alone: 87 gives uid 10087 and channel 7, and the same id gives the
 * same message again.
 */
const message = (ids: number): ChannelMessage => ({
  ids: String(ids),
  id: ids,
  tk: `8f14e45f-ceea-467f-a8c5-${ids}`,
  uid: 10_000 + (ids % 200),
  nickName: `玩家 ${ids % 200}`,
  avatarUrl: 'https://image.kivo.example/avatar/0123456789abcdef.png',
  islandId: 1,
  islandChannelId: ids % CHANNELS,
  type: 1,
  ver: 4,
  content: '今晚八点一起打副本，缺两个输出一个治疗 <@!10001> 🎮',
  createTime: 1_700_000_000_000 + ids,
  mentionUsers: [{ uid: 10_001, nickName: '玩家 1' }],
  mentionRoles: [],
  mentionChannels: [],
  cmtReaction: { reactionList: [] },
  giftCountList: [],
  canGifts: true,
})

/** What an evening in a busy island brings: mostly messages, among them what changes older ones. */
function itemAt(place: number): { subType: number; msg: object } {
  // Changes aim at a message that has already been sent: place 87 reacts to message 80, which came
  // seven items before.
  const older = message(place - (place % 10))
  const { ids, uid, islandId, islandChannelId } = older
  // Of ten items, places 0 to 6 are new messages and 7 to 9 are changes.
  switch (place % 10) {
    case 7: {
      const reactionUpdate = { channelCmtIds: ids, reaction: '\\ud83c', count: 1, uid, type: 1 }
      return { subType: type.update_reaction, msg: { islandId, islandChannelId, reactionUpdate } }
    }
    case 8:
      return { subType: type.update_channel_message, msg: { ...older, content: '改到九点', status: 2 } }
    case 9:
      return { subType: type.user_poap_wear_change, msg: { islandId, uid, inUsePoapInfo: { id: 5 } } }
    default:
      return { subType: type.chat, msg: message(place) }
  }
}

function payloads(): Uint8Array[] {
  const utf8 = new TextEncoder()
  return Array.from({ length: ITEMS }, (_, place) => {
    const text = utf8.encode(JSON.stringify([{ baseType: 3, ...itemAt(place) }]))
    // `btoa` takes only characters up to 255, so each UTF-8 byte becomes one character first. The
    // Chinese text and the emoji would make it throw otherwise.
    return utf8.encode(btoa(Array.from(text, (byte) => String.fromCharCode(byte)).join('')))
  })
}

const utf8 = new TextDecoder()

function decodeOnly(payload: Uint8Array): unknown {
  const binary = atob(utf8.decode(payload))
  const bytes = new Uint8Array(binary.length)
  // `atob` gives one character per byte; they have to be bytes again before UTF-8 can be decoded.
  for (let place = 0; place < binary.length; place++) bytes[place] = binary.charCodeAt(place)
  return JSON.parse(utf8.decode(bytes))
}

function timeOf(handle: (payload: Uint8Array) => void, all: Uint8Array[]): number {
  const start = performance.now()
  all.forEach(handle)
  return performance.now() - start
}

/** The client's modules; they read local storage as they load. */
async function loadClient() {
  const stored = new Map<string, string>()
  // Has to stand before the imports below run. Static imports would load the modules first,
  // without any local storage.
  Object.assign(globalThis, { localStorage: { getItem: (key: string) => stored.get(key) ?? null } })
  const { store } = await import('@/core/store')
  const { bus } = await import('@/core/bus')
  const { IslandMsgCache } = await import('@/core/messages/message-cache')
  const { onMessageArrived$ } = await import('@/core/broker/dispatch')
  return { store, bus, IslandMsgCache, onMessageArrived$ }
}

export const figures: Figure[] = [
  {
    name: `${ITEMS} broker items decoded and dispatched, against decoding alone`,
    limit: 2.6,
    async measure() {
      const { store, bus, IslandMsgCache, onMessageArrived$ } = await loadClient()
      // Uid 7 lies outside the authors' range of 10000 to 10199, so none of the messages is the
      // user's own.
      store.commit('SET_USER', { user: { uid: 7, nickName: '', avatarUrl: '' }, uid: 7, token: '' })
      let heard = 0
      for (let listener = 0; listener < LISTENERS; listener++) {
        bus.$on('MQTT_CHANNEL_MESSAGE_ARRIVED', () => heard++)
      }
      const fillCache = () => {
        for (let channelId = 0; channelId < CHANNELS; channelId++) {
          // These ids run from -2000 to -1 and can't meet those of the items, which start at 0.
          // Channel 3 gets -37, -77 and so on down to -1997.
          const msgList = Array.from({ length: 50 }, (_, place) =>
            message(channelId - CHANNELS * (place + 1)),
          )
          IslandMsgCache.setMsgList({ islandId: 1, channelId, msgList })
        }
      }
      const all = payloads()
      const felt: number[] = []
      const yardstick: number[] = []
      for (let round = 0; round < ROUNDS; round++) {
        // Refilled before each round and outside the measured time, so that messages of the last
        // round don't pile up in the comparison.
        fillCache()
        // Both are timed within the same round, so a slow spell of the machine tends to touch
        // both.
        yardstick.push(timeOf(decodeOnly, all))
        felt.push(timeOf((payload) => onMessageArrived$('island', payload), all))
      }
      // 9 rounds, 5 listeners and 10000 items make 450000 calls. Nothing is awaited during the
      // rounds, so this also fails if items are dispatched later, when their cost would escape the
      // clock.
      if (heard !== ROUNDS * LISTENERS * ITEMS) throw new Error(`only ${heard} items were heard`)
      return { felt: median(felt), yardstick: median(yardstick) }
    },
  },
]
