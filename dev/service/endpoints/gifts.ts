import { ITEM, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { islandOf } from '../lookup'
import { pageOf } from '../paging'
import { briefRecord, memberRecord } from '../records'
import type { Account, Gift } from '../types'
import type { World } from '../world'
import { bookGift } from './money'

/** Prices in hundredths of a bell. */
const GIFTS = [
  { giftId: 1, title: '小花', bellAmount: 100 },
  { giftId: 2, title: '气泡水', bellAmount: 500 },
  { giftId: 3, title: '应援棒', bellAmount: 1000 },
  { giftId: 4, title: '烟花', bellAmount: 5200 },
]
const BALANCE_TOO_LOW = 5001009
const TARGET = { message: 1, voiceMember: 5 }

const iconOf = ({ origin }: World, giftId: number) => `${origin}/picture/sticker/gift-${giftId}.svg`

/** Takes the price and remembers the gifts. */
function give({ fields, user, world }: Call, targets: Pick<Gift, 'targetType' | 'targetId'>[]) {
  const gift = GIFTS.find(({ giftId }) => giftId === Number(fields.giftId))
  const count = Number(fields.giftCount)
  if (!gift || !(count > 0)) refuse(STATUS.refused, '礼物不存在')
  const price = gift.bellAmount * count
  if (price * targets.length > user.bells) refuse(BALANCE_TOO_LOW, '贝壳余额不足')
  user.bells -= price * targets.length
  const island = world.islands.get(Number(fields.islandId))
  for (const target of targets) {
    const receiver =
      target.targetType === TARGET.voiceMember
        ? world.accounts.get(Number(target.targetId))
        : world.accounts.get(world.message(target.targetId)?.message.uid ?? 0)
    bookGift(world, { giver: user, receiver, island, price, count, name: gift.title })
    world.gifts.push({
      ...target,
      uid: user.uid,
      islandId: Number(fields.islandId),
      giftId: gift.giftId,
      count,
      price,
    })
  }
  return { giftId: gift.giftId, giftCount: count }
}

function showOnMessage(
  { world, publish }: Call,
  ids: string,
  { giftId, giftCount }: ReturnType<typeof give>,
) {
  const place = world.message(ids)
  if (!place) return
  const { island, channel, message } = place
  message.gifts.set(giftId, (message.gifts.get(giftId) ?? 0) + giftCount)
  const where = { islandId: island.id, channelId: channel.id, islandChannelId: channel.id }
  publish.channel(island, channel, ITEM.giveGifts, { ...where, targetId: Number(ids), giftId, giftCount })
}

function giftsOf({ fields, world }: Call<Account | undefined>) {
  // A message may be named by its text id or by the number that clients read from the record.
  const isTarget = (id: string) => id === fields.targetId || Number(id) === Number(fields.targetId)
  return world.gifts.filter(
    ({ targetType, targetId }) => targetType === Number(fields.targetType) && isTarget(targetId),
  )
}

/** Who gave, with the most generous first. */
function givers(call: Call<Account | undefined>, gifts: Gift[]) {
  const { fields, world } = call
  const island = world.islands.get(Number(fields.islandId))
  const list = [...new Set(gifts.map(({ uid }) => uid))].map((uid) => {
    const own = gifts.filter((gift) => gift.uid === uid)
    const account = world.accounts.get(uid)
    return {
      userInfo: island ? memberRecord(world, island, uid) : account && briefRecord(account),
      giftTotalPrice: own.reduce((sum, { price }) => sum + price, 0),
      giftId: own[0]?.giftId,
      giftCount: own.reduce((sum, { count }) => sum + count, 0),
    }
  })
  list.sort((a, b) => b.giftTotalPrice - a.giftTotalPrice)
  return pageOf(list, fields.context, Number(fields.size) || 20)
}

export const gifts: Endpoints = {
  '/pay/gifts': {
    open: ({ world, user }) => ({
      gifts: GIFTS.map((gift) => ({ ...gift, icon: iconOf(world, gift.giftId) })),
      purchaseCounts: [1, 5, 10, 52],
      bellBalance: user?.bells ?? 0,
    }),
  },
  '/pay/transfer/reward'(call) {
    const { targetId = '', targetType } = call.fields
    const given = give(call, [{ targetId, targetType: Number(targetType) }])
    if (Number(targetType) === TARGET.message) showOnMessage(call, targetId, given)
  },
  '/island/v4/channels/{channelId}/voice/batch/transfer/reward'(call) {
    const uids = (call.fields.uidList ?? '').split(',').filter(Boolean)
    give(
      call,
      uids.map((targetId) => ({ targetId, targetType: TARGET.voiceMember })),
    )
  },
  '/island/v4/business/target/gifts': {
    open(call) {
      const received = giftsOf(call)
      return GIFTS.map(({ giftId }) => ({
        giftId,
        icon: iconOf(call.world, giftId),
        giftCount: received
          .filter((gift) => gift.giftId === giftId)
          .reduce((sum, { count }) => sum + count, 0),
      })).filter(({ giftCount }) => giftCount > 0)
    },
  },
  '/island/v4/business/user/gifts/list': {
    open(call) {
      const giftId = Number(call.fields.giftId)
      return givers(
        call,
        giftsOf(call).filter((gift) => !giftId || gift.giftId === giftId),
      )
    },
  },
  '/island/v4/business/receiver/gifts': {
    open(call) {
      const island = islandOf(call)
      const received = call.world.gifts.filter(({ islandId, targetType, targetId }) => {
        const receiver =
          targetType === TARGET.voiceMember ? Number(targetId) : call.world.message(targetId)?.message.uid
        return islandId === island.id && receiver === Number(call.fields.userId)
      })
      return givers(call, received)
    },
  },
}
