import { ITEM, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { balanceOf, KIND, needBells, pot, transfer, type Entry } from '../ledger'
import { islandOf } from '../lookup'
import { pageOf } from '../paging'
import { posts } from '../posts'
import { briefRecord, memberRecord, publicNumber } from '../records'
import type { Account, Gift, Island } from '../types'
import type { World } from '../world'
import { shareFor } from './gift-shares'

/** Prices in hundredths of a bell. */
const GIFTS = [
  { giftId: 1, title: '小花', bellAmount: 100 },
  { giftId: 2, title: '气泡水', bellAmount: 500 },
  { giftId: 3, title: '应援棒', bellAmount: 1000 },
  { giftId: 4, title: '烟花', bellAmount: 5200 },
]
const TARGET = { message: 1, post: 2, voiceMember: 5 }

const iconOf = ({ origin }: World, giftId: number) => `${origin}/picture/sticker/gift-${giftId}.svg`

type Target = Pick<Gift, 'targetType' | 'targetId'>

/** Who gets what is given to a member, a message or a post, and where they wrote or spoke. */
function receiverOf(world: World, { targetType, targetId }: Target) {
  if (targetType === TARGET.voiceMember) {
    const uid = Number(targetId)
    return { account: world.accounts.get(uid), channel: world.voiceOf(uid)?.channel, subject: '语音' }
  }
  const told = world.message(targetId)
  if (told) return { account: world.accounts.get(told.message.uid), channel: told.channel, subject: '消息' }
  const post = posts(world).find(({ ids }) => ids === targetId)
  const channel = post && world.channel(post.channelId)?.channel
  return { account: post && world.accounts.get(post.uid), channel, subject: '帖子' }
}

/** Shares the price of a gift between its receiver, the island and the platform. */
function share(world: World, island: Island, receiver: Account | undefined, bill: Entry) {
  const { islandRatio, userRatio } = shareFor(world, island, receiver?.uid ?? 0)
  const part = (ratio: number) => Math.floor((bill.amount * ratio) / 100)
  const own = receiver ? part(userRatio) : 0
  if (receiver) transfer(world, pot.gifts, pot.waiting(pot.mileage(receiver.uid)), { ...bill, amount: own })
  transfer(world, pot.gifts, pot.waiting(pot.island(island.id)), { ...bill, amount: part(islandRatio) })
  transfer(world, pot.gifts, pot.platform, { ...bill, amount: bill.amount - own - part(islandRatio) })
}

/** What the bills of a gift tell about it. */
function giftBill({ user, world }: Call, island: Island, target: Target, count: number, giftName: string) {
  const { account, channel, subject } = receiverOf(world, target)
  const title = {
    rewardNickname: user.nickName,
    rewardDNo: publicNumber(user.uid),
    targetNickname: account?.nickName ?? '',
    targetDNo: account ? publicNumber(account.uid) : '',
    giftCount: count,
    giftName,
  }
  const desc = {
    channel: channel?.title ?? '',
    giftSubject: subject,
    islandName: island.title,
    islandNo: String(island.gNo),
    commission: `${shareFor(world, island, account?.uid ?? 0).islandRatio}%`,
  }
  return { tradeType: KIND.gift, title: JSON.stringify(title), desc: JSON.stringify(desc) }
}

/** Takes the price and remembers the gifts. */
function give(call: Call, targets: Target[]) {
  const { fields, user, world } = call
  const gift = GIFTS.find(({ giftId }) => giftId === Number(fields.giftId))
  const count = Number(fields.giftCount)
  if (!gift || !Number.isInteger(count) || count <= 0) refuse(STATUS.refused, '礼物不存在')
  const island = islandOf(call)
  if (!island.giftsOpen) refuse(STATUS.refused, '本群没有开启赠礼')
  const price = gift.bellAmount * count
  needBells(call, price * targets.length)
  for (const target of targets) {
    const bill = { ...giftBill(call, island, target, count, gift.title), amount: price }
    transfer(world, pot.bells(user.uid), pot.gifts, bill)
    share(world, island, receiverOf(world, target).account, bill)
    world.gifts.push({
      ...target,
      uid: user.uid,
      islandId: island.id,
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

function showOnPost({ world, publish }: Call, ids: string, given: ReturnType<typeof give>) {
  const place = world.channel(posts(world).find((post) => post.ids === ids)?.channelId ?? 0)
  if (!place) return
  const { island, channel } = place
  const where = { islandId: island.id, channelId: channel.id, targetId: Number(ids) }
  publish.channel(island, channel, ITEM.giveGifts, { ...where, ...given })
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
  const accounts = [...new Set(gifts.map(({ uid }) => uid))].flatMap((uid) => world.accounts.get(uid) ?? [])
  const list = accounts.map((account) => {
    const own = gifts.filter(({ uid }) => uid === account.uid)
    return {
      userInfo: island ? memberRecord(world, island, account.uid) : briefRecord(account),
      giftTotalPrice: own.reduce((sum, { price }) => sum + price, 0),
      giftId: own[0]?.giftId,
      giftCount: own.reduce((sum, { count }) => sum + count, 0),
    }
  })
  list.sort((a, b) => b.giftTotalPrice - a.giftTotalPrice)
  return pageOf(list, fields.context, Number(fields.size) || 20)
}

/** What a member received in an island. */
export const receivedGifts = (world: World, island: Island, uid: number) =>
  world.gifts.filter(({ islandId, targetType, targetId }) => {
    const isMember = targetType === TARGET.voiceMember
    const receiver = isMember ? Number(targetId) : world.message(targetId)?.message.uid
    return islandId === island.id && receiver === uid
  })

export const gifts: Endpoints = {
  '/pay/gifts': {
    open: ({ world, user }) => ({
      gifts: GIFTS.map((gift) => ({ ...gift, icon: iconOf(world, gift.giftId) })),
      purchaseCounts: [1, 5, 10, 52],
      bellBalance: user ? balanceOf(world, pot.bells(user.uid)) : 0,
    }),
  },
  '/pay/transfer/reward'(call) {
    const { targetId = '', targetType } = call.fields
    const given = give(call, [{ targetId, targetType: Number(targetType) }])
    if (Number(targetType) === TARGET.message) showOnMessage(call, targetId, given)
    if (Number(targetType) === TARGET.post) showOnPost(call, targetId, given)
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
      return givers(call, receivedGifts(call.world, islandOf(call), Number(call.fields.userId)))
    },
  },
}
