import { apiClient, type RequestOptions } from '../requests/http'
import { newRow, once } from '../requests/outcome'
import type { Channel, Flag } from '../types'
import type { Id, InChannel, InIsland } from './common'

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

/** Each purchase moves the end of the subscription, which therefore serves as the row's id. */
const newSubscription = (read: () => Promise<SubscriptionPack | undefined>) =>
  newRow({
    async read() {
      const offer = await read()
      return offer?.isSubscriber ? [{ id: offer.expireTime ?? 0 }] : []
    },
    shown: {},
  })
export const subscribePack = /* @__PURE__ */ once(
  (fields: OfPack & Purchase, options?: RequestOptions) =>
    apiClient.post('/island/subscription/packs/subscribe', fields, options),
  ({ packId }) => newSubscription(async () => (await getSubscriptionPackDetail({ packId })).pack),
)
export const subscribeChannel = /* @__PURE__ */ once(
  (fields: InChannel & Purchase & { inviteCode?: string }, options?: RequestOptions) =>
    apiClient.post('/island/v5/subscription/channels/subscribe', fields, options),
  ({ channelId }) =>
    newSubscription(async () => (await getSubscriptionChannelInfo({ channelId })).channelSubscription),
)
