// @vitest-environment node
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { settingsForService } from '@contract/service-settings'
import { startService } from '../../../dev/service'
import type { MqttMessage } from '../types'

// The client's own modules against the development service and its broker.

/** How many of the next broker tokens are stale. */
const stale = vi.hoisted(() => ({ tokens: 0 }))
vi.mock('../report')
// Node has no workers of a page.
vi.mock('./worker-timer', () => ({ workerTimer: { set: setInterval, clear: clearInterval } }))
vi.mock('../api', async (original) => {
  const api = await original<typeof import('../api')>()
  return {
    ...api,
    async getMqttApplyToken() {
      const { config } = await api.getMqttApplyToken()
      const isStale = stale.tokens-- > 0
      const endpoints = config.endpoints.map(({ host, token }) => ({
        host,
        token: isStale ? 'stale' : token,
      }))
      return { config: { ...config, endpoints, retryInterval: 0.2 } }
    },
  }
})

let service: Awaited<ReturnType<typeof startService>>
let modules: Awaited<ReturnType<typeof load>>

async function load() {
  const api = await import('../api')
  const { broker } = await import('.')
  const { bus } = await import('../bus')
  const { IslandMsgCache } = await import('../messages/message-cache')
  const { store } = await import('../store')
  return { api, broker, bus, IslandMsgCache, store }
}

async function control<T>(door: string, order?: object): Promise<T> {
  const request = order && { method: 'POST', body: JSON.stringify(order) }
  return (await fetch(`${service.origin}/dev/${door}`, request)).json() as Promise<T>
}

interface Account {
  uid: number
  token: string
  islands: { id: number }[]
}
let me: Account
let friend: Account

const islandId = () => friend.islands[0]!.id

function useSession({ uid, token }: Account) {
  localStorage.setItem('uid', String(uid))
  localStorage.setItem('token', token)
}

/** Posts as the friend, from whom live items come. */
async function friendSays(channelId: number, content: string) {
  useSession(friend)
  const sent = modules.api.sendChannelMessage({ channelId, type: 1, content, tk: content, ver: 4 })
  useSession(me)
  await sent
}

beforeAll(async () => {
  service = await startService({ port: 0 })
  const kivoHost = { receive() {}, serviceSettings: settingsForService(service.origin) }
  const stored = new Map<string, string>()
  vi.stubGlobal('window', { kivoHost })
  vi.stubGlobal('requestAnimationFrame', (run: () => void) => setTimeout(run, 16))
  vi.stubGlobal('cancelAnimationFrame', clearTimeout)
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  })
  modules = await load()
  // Only now: libraries that find a `document` when they load take Node for a browser.
  vi.stubGlobal('document', { hidden: false })
  const accounts = await control<Account[]>('accounts')
  friend = accounts[0]!
  me = accounts.find(({ uid, islands }) => uid !== friend.uid && islands.some(({ id }) => id === islandId()))!
  useSession(me)
  const user = { uid: me.uid, nickName: '', avatarUrl: '' }
  modules.store.commit('SET_USER', { user, uid: me.uid, token: me.token })
})
afterAll(async () => {
  modules.broker.disconnectMqtt$()
  await service.close()
})

it('misses nothing over a refused token, a cut connection, doubled and late items', async () => {
  const { api, broker, bus, IslandMsgCache } = modules
  const { subConfig } = await api.getIsland({ islandId: islandId() })
  const { list } = await api.getIslandChannels({ islandId: islandId() })
  const channelId = list.find(({ type }) => type === 1)!.id
  const channelIds = { islandId: islandId(), channelId }
  const cached = () => IslandMsgCache.getMsgList(channelIds)?.map(({ content }) => content) ?? []
  const live: MqttMessage[] = []
  bus.$on('MQTT_CHANNEL_MESSAGE_ARRIVED', (item) => live.push(item))
  const reload = vi.fn(async () => {
    const page = await api.getChannelMessages({ channelId })
    IslandMsgCache.setMsgList({ ...channelIds, msgList: page.list })
  })
  bus.$on('MQTT_RECONNECTED_AFTER_LOSS', reload)
  const reloaded = async (times: number) => {
    await vi.waitFor(() => expect(reload).toHaveBeenCalledTimes(times), 5000)
    await reload.mock.results.at(-1)!.value
  }

  stale.tokens = 1
  broker.subscribeTopic$(subConfig!.topic + subConfig!.subTopic)
  await broker.connectMqtt$()
  await reloaded(1)
  expect(broker.isMqttConnected$()).toBe(true)

  await friendSays(channelId, 'first')
  await vi.waitFor(() => expect(cached().at(-1)).toBe('first'))

  expect(await control('cut', { uid: me.uid })).toEqual({ connections: 1 })
  await friendSays(channelId, 'while away')
  await reloaded(2)
  await friendSays(channelId, 'back again')
  await vi.waitFor(() => expect(cached().slice(-3)).toEqual(['first', 'while away', 'back again']))

  const heard = live.length
  await control('publish', { islandId: islandId(), items: [live[0], live[0]] })
  await vi.waitFor(() => expect(live).toHaveLength(heard + 2))
  expect(cached().slice(-3)).toEqual(['first', 'while away', 'back again'])
})
