import { ITEM, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { KIND, needBells, pot, transfer } from '../ledger'
import { channelToShow, islandOf, memberOf } from '../lookup'
import { hasPaid } from '../permissions'
import { channelRecord, channelsOf, packsWith, PERIOD } from '../records'
import type { Channel, Island, Pack } from '../types'

const TYPE = { channel: 1, all: 10, some: 11 }
const DAY = 86_400_000
const SHORT_LIST = 3

type Viewer = Pick<Call, 'world'> & { user?: Call['user'] }

function packRecord({ world, user }: Viewer, island: Island, pack: Pack, size = SHORT_LIST) {
  const { id, title, discount, price } = pack
  const channels = channelsOf(island, pack)
  const ends = channels.map(({ sale }) => sale?.until.get(user?.uid ?? 0) ?? 0)
  return {
    id,
    title,
    discount,
    type: pack.channelIds ? TYPE.some : TYPE.all,
    subscriptionBell: price,
    ...PERIOD,
    isSubscriber: Number(channels.every((channel) => hasPaid(channel, user?.uid ?? 0))),
    expireTime: Math.min(...ends),
    channelCount: channels.length,
    channelList: channels.slice(0, size).map((channel) => channelRecord(world, island, channel, user?.uid)),
  }
}

function packOf({ fields, world }: Pick<Call, 'fields' | 'world'>) {
  for (const island of world.islands.values()) {
    const pack = island.packs.find(({ id }) => id === Number(fields.packId))
    if (pack) return { island, pack }
  }
  return refuse(STATUS.refused, '订阅包不存在')
}

/** Sells access at the price to which the user has agreed. Who has it all already pays nothing more. */
function sell(call: Call, island: Island, offer: { title: string; price: number; channels: Channel[] }) {
  const { fields, user, world, publish } = call
  const { channels, price, title } = offer
  memberOf(island, user.uid)
  if (channels.every((channel) => hasPaid(channel, user.uid))) return
  if (Number(fields.subscribeBell) !== price) refuse(STATUS.refused, '价格变动，请重新确认')
  needBells(call, price)
  const desc = `${island.title}（${island.gNo}）`
  const bill = { tradeType: KIND.mall, amount: price, title: `订阅${title}`, desc }
  transfer(world, pot.bells(user.uid), pot.waiting(pot.island(island.id)), bill)
  for (const { id, sale } of channels) {
    sale?.until.set(user.uid, Date.now() + PERIOD.subscriptionPeriod * DAY)
    publish.user(user.uid, ITEM.channelInfo, { id, islandId: island.id })
  }
}

export const subscriptions: Endpoints = {
  '/island/subscription/packs': {
    open(call) {
      const island = islandOf(call)
      return { list: island.packs.map((pack) => packRecord(call, island, pack)) }
    },
  },
  '/island/subscription/packs/detail': {
    open(call) {
      const { island, pack } = packOf(call)
      return { pack: packRecord(call, island, pack) }
    },
  },
  '/island/subscription/packs/channels': {
    open(call) {
      const { island, pack } = packOf(call)
      return { channelList: packRecord(call, island, pack, island.channels.length).channelList }
    },
  },
  '/island/subscription/channel/info': {
    open(call) {
      const { island, channel } = channelToShow(call)
      const { id, sale, title } = channel
      const packs = packsWith(island, channel)
      const isCheap = (pack: Pack) => pack.price / channelsOf(island, pack).length < (sale?.price ?? 0)
      return {
        list: packs.map((pack) => packRecord(call, island, pack)),
        isPackCheap: Number(packs.some(isCheap)),
        channelSubscription: sale && {
          id,
          title,
          type: TYPE.channel,
          subscriptionBell: sale.price,
          ...PERIOD,
          isSubscriber: Number(hasPaid(channel, call.user?.uid ?? 0)),
          expireTime: sale.until.get(call.user?.uid ?? 0) ?? 0,
        },
      }
    },
  },
  '/island/subscription/packs/subscribe'(call) {
    const { island, pack } = packOf(call)
    sell(call, island, { ...pack, channels: channelsOf(island, pack) })
  },
  '/island/v5/subscription/channels/subscribe'(call) {
    const { island, channel } = channelToShow(call)
    const { sale, title } = channel
    if (sale) sell(call, island, { title, price: sale.price, channels: [channel] })
  },
}
