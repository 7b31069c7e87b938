import { BILL_ITEM_TYPE, BILL_TYPE } from '../constants'
import { apiClient, type RequestOptions } from '../requests/http'
import { once } from '../requests/outcome'
import type { Channel, Flag } from '../types'
import type { Id, InChannel, InIsland } from './common'
import { newPayment } from './payments'

/**
 * An offer of paid channels; below type 10 it is a single channel, whose id it has. Prices are hundredths of a bell.
 */
export interface SubscriptionPack {
  id: number
  title: string
  type: number
  subscriptionBell: number
  subscriptionPeriod: number
  subscriptionPeriodDesc: string
  discount?: string
  isSubscriber?: Flag
  expireTime?: number
  channelCount?: number
  channelList?: Channel[]
}

type OfPack = { packId: Id }
/** The price and period that the user agreed to. */
type Purchase = { subscribeBell: number; subscribePeriod: number }

export const getSubscriptionPacks = ({ islandId }: InIsland, options?: RequestOptions) =>
  apiClient.post<{ list: SubscriptionPack[] }>('/island/subscription/packs', { islandId }, options)
export const getSubscriptionChannelInfo = ({ channelId }: InChannel, options?: RequestOptions) =>
  apiClient.post<{ list: SubscriptionPack[]; isPackCheap?: Flag; channelSubscription?: SubscriptionPack }>(
    '/island/subscription/channel/info',
    { channelId },
    options,
  )
export const getSubscriptionPackDetail = ({ packId }: OfPack, options?: RequestOptions) =>
  apiClient.post<{ pack: SubscriptionPack }>('/island/subscription/packs/detail', { packId }, options)
export const getSubscriptionPackChannels = ({ packId }: OfPack, options?: RequestOptions) =>
  apiClient.post<{ channelList: Channel[] }>('/island/subscription/packs/channels', { packId }, options)

const newSubscription = ({ subscribeBell }: Purchase) =>
  newPayment({ type: BILL_TYPE.BELL }, { tradeType: BILL_ITEM_TYPE.MALL, amount: subscribeBell })
export const subscribePack = /* @__PURE__ */ once(
  (fields: OfPack & Purchase, options?: RequestOptions) =>
    apiClient.post('/island/subscription/packs/subscribe', fields, options),
  newSubscription,
)
export const subscribeChannel = /* @__PURE__ */ once(
  (fields: InChannel & Purchase & { inviteCode?: string }, options?: RequestOptions) =>
    apiClient.post('/island/v5/subscription/channels/subscribe', fields, options),
  newSubscription,
)
