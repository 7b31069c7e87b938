import { beforeEach, expect, test, vi } from 'vitest'
import { subscribeChannel, subscribePack, type SubscriptionPack } from '@/core/api'
import { ApiError } from '@/core/requests/http'
import { registerOpeners } from '@/core/popups/openers'
import { buy } from './buying'

const price = { now: 1990 }
vi.mock('@/core/api', async (original) => ({
  ...(await original<object>()),
  getSubscriptionPackDetail: async () => ({ pack: { subscriptionBell: price.now } }),
  getLastBellPayment: async () => undefined,
  getChannelDetail: async () => ({ channel: { subscriptionBell: price.now } }),
  subscribePack: vi.fn(),
  subscribeChannel: vi.fn(),
}))

const said: unknown[] = []
registerOpeners({
  toast: async ({ message }) => void said.push(message),
  loadingMark: async () => {},
  popupBellRecharge: async (options) => void said.push(options),
})

const pack = { id: 5, type: 11, subscriptionBell: 1990, subscriptionPeriod: 30 } as SubscriptionPack
const agreed = { subscribeBell: 1990, subscribePeriod: 30 }

beforeEach(() => {
  vi.clearAllMocks()
  price.now = 1990
  said.length = 0
})

test('an offer costs what the user has agreed to', async () => {
  expect(await buy(pack, 7)).toBe(true)
  expect(subscribePack).toHaveBeenCalledExactlyOnceWith({ packId: 5, ...agreed })
  expect(await buy({ ...pack, type: 1 }, 7)).toBe(true)
  expect(subscribeChannel).toHaveBeenCalledExactlyOnceWith({ channelId: 5, ...agreed })
})

test('nobody pays a price that has changed', async () => {
  price.now = 990
  expect(await buy(pack, 7)).toBe(false)
  expect(subscribePack).not.toHaveBeenCalled()
  expect(said).toEqual(['价格变动'])
})

test('who has too few bells can buy some', async () => {
  vi.mocked(subscribePack).mockRejectedValueOnce(new ApiError({ status: 5001009, message: '', data: null }))
  await expect(buy(pack, 7)).rejects.toThrow()
  expect(said).toEqual([{ price: 1990, islandId: 7, frompage: 1 }])
})
