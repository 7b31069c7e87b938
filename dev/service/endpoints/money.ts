import { STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { islandOf } from '../lookup'
import { numberedPage } from '../paging'
import type { Account, Island } from '../types'
import { perWorld, type World } from '../world'

const BELL = { type: 1, name: '铃钱' }
const MILEAGE = { type: 2, name: '里程' }
const ISLAND = { type: 3, name: '里程' }
const KIND = { charge: 10, gift: 20, ledger: 30, withdraw: 40 }
const KIND_NAMES: Record<number, string> = { 10: '充值', 20: '礼物', 30: '转出', 40: '提现' }
const SUCCESS = 2
const PENDING = 1
const CODE_SECONDS = 300
const TOO_LOW = 5001009

interface Bill {
  orderNo: string
  tradeType: number
  direction: 1 | 2
  amount: number
  title: string
  desc: string
  time: number
  processing?: boolean
}
interface Order {
  orderNo: string
  uid: number
  bell: number
  amount: number
  orderState: number
  ctime: number
}
interface Purse {
  settled: number
  waiting: number
  earned: number
}

const GOODS = [1000, 6000, 12_800, 32_800, 64_800].map((bell) => ({ bell, payAmount: bell / 10 }))

/** Every change moves a balance and its bill together. */
const ledger = perWorld((world) => {
  const purses = new Map<string, Purse>()
  for (const { uid } of world.accounts.values())
    purses.set(`user-${uid}`, { settled: 98_700, waiting: 12_300, earned: 111_000 })
  for (const { id } of world.islands.values())
    purses.set(`island-${id}`, { settled: 45_600, waiting: 7800, earned: 53_400 })
  return {
    purses,
    bills: new Map<string, Bill[]>(),
    orders: new Map<string, Order>(),
    alipay: new Map<number, string>(),
  }
})

const orderNo = (world: World) => `KV${Date.now()}${world.nextNumber()}`
const purseOf = (world: World, key: string): Purse => {
  const { purses } = ledger(world)
  if (!purses.has(key)) purses.set(key, { settled: 0, waiting: 0, earned: 0 })
  return purses.get(key)!
}

function note(world: World, key: string, bill: Omit<Bill, 'orderNo' | 'time'> & { orderNo?: string }) {
  const entry = { orderNo: orderNo(world), time: Date.now(), ...bill }
  const { bills } = ledger(world)
  bills.set(key, [entry, ...(bills.get(key) ?? [])])
  return entry
}

const bellKey = (uid: number) => `bell-${uid}`
const userKey = (uid: number) => `user-${uid}`
const islandKey = (id: number) => `island-${id}`

/** Takes the price of something from the user's bells, or refuses. */
export function payBells(
  { user, world }: Pick<Call, 'user' | 'world'>,
  amount: number,
  title: string,
  desc = '',
) {
  if (amount > user.bells) refuse(TOO_LOW, '铃钱余额不足')
  user.bells -= amount
  note(world, bellKey(user.uid), { tradeType: KIND.ledger, direction: 2, amount, title, desc })
}

/** Books a gift in the giver's bells, the receiver's mileage and the island's share. */
export function bookGift(
  world: World,
  {
    giver,
    receiver,
    island,
    price,
    count,
    name,
  }: {
    giver: Account
    receiver?: Account
    island?: Island
    price: number
    count: number
    name: string
  },
) {
  const title = JSON.stringify({
    rewardNickname: giver.nickName,
    rewardDNo: String(giver.uid),
    targetNickname: receiver?.nickName ?? '',
    targetDNo: String(receiver?.uid ?? ''),
    giftCount: count,
    giftName: name,
  })
  const desc = JSON.stringify({
    channel: island?.title ?? '',
    giftSubject: '赠礼',
    islandName: island?.title ?? '',
    islandNo: String(island?.gNo ?? ''),
    commission: '10%',
  })
  const gift = { tradeType: KIND.gift, title, desc }
  note(world, bellKey(giver.uid), { ...gift, direction: 2, amount: price })
  const islandShare = island ? Math.floor(price / 10) : 0
  const own = price - islandShare
  if (receiver) {
    const purse = purseOf(world, userKey(receiver.uid))
    purse.waiting += own
    purse.earned += own
    note(world, userKey(receiver.uid), { ...gift, direction: 1, amount: own })
  }
  if (island) {
    const purse = purseOf(world, islandKey(island.id))
    purse.waiting += islandShare
    purse.earned += islandShare
    note(world, islandKey(island.id), { ...gift, direction: 1, amount: islandShare })
  }
}

const billRecord = (currency: string) => (bill: Bill) => ({
  orderNo: bill.orderNo,
  tradeType: bill.tradeType,
  tradeTypeDesc: KIND_NAMES[bill.tradeType] ?? '其他',
  orderState: bill.processing ? PENDING : SUCCESS,
  orderStateDesc: bill.processing ? '处理中' : '已完成',
  direction: bill.direction,
  title: bill.title,
  desc: bill.desc,
  amount: bill.amount,
  currencyDesc: currency,
  transTime: new Date(bill.time).toISOString().slice(0, 19).replace('T', ' '),
})

const walletOf = ({ earned, settled, waiting }: Purse) => ({
  mileageIncome: earned,
  mileageSettle: settled,
  mileageWaitSettle: waiting,
})

const AGREEMENTS = [{ title: '《铃钱充值协议》', url: 'https://www.kivo.example/agreement/recharge.html' }]

/** Pays out what is settled; of an island the whole of it. */
function payOut(call: Call, key: string, amount: number, tradeType: number, title: string) {
  const purse = purseOf(call.world, key)
  if (!(amount > 0) || amount > purse.settled) refuse(STATUS.refused, '可提现余额不足')
  purse.settled -= amount
  const bill = note(call.world, key, {
    tradeType,
    direction: 2,
    amount,
    title,
    desc: title,
    processing: true,
  })
  return { order: { orderNo: bill.orderNo, amount: Math.floor(amount / 100), ctime: bill.time } }
}

export const money: Endpoints = {
  '/pay/user/account': ({ user, world }) => ({
    bellBalance: user.bells,
    ...walletOf(purseOf(world, userKey(user.uid))),
  }),
  '/pay/recharge/base-info': ({ user }) => ({
    goods: GOODS,
    channels: [1, 2],
    bellBalance: user.bells,
    agreements: AGREEMENTS,
  }),
  '/pay/recharge/order'({ fields, user, world }) {
    const bell = Number(fields.bell)
    if (!Number.isInteger(bell) || bell < 1000) refuse(STATUS.refused, '充值数量最低10铃钱')
    const order = {
      orderNo: orderNo(world),
      uid: user.uid,
      bell,
      amount: bell / 10,
      orderState: PENDING,
      ctime: Date.now(),
    }
    ledger(world).orders.set(order.orderNo, order)
    const codeUrl = `${world.origin}/pay/page?orderNo=${order.orderNo}`
    return { payParam: { orderNo: order.orderNo }, code: { codeUrl, expireTime: CODE_SECONDS } }
  },
  '/pay/recharge/order/query'({ fields, user, world }) {
    const order = ledger(world).orders.get(fields.orderNo ?? '')
    if (!order || order.uid !== user.uid) refuse(STATUS.refused, '订单不存在')
    return { order }
  },
  /** What the phone opens that has scanned the code: `state` ends the order, 2 paid, 3 failed, 4 closed. */
  'GET /pay/page': {
    open({ fields, world }) {
      const order = ledger(world).orders.get(fields.orderNo ?? '')
      if (!order) refuse(STATUS.refused, '订单不存在')
      const state = Number(fields.state) || SUCCESS
      if (order.orderState !== PENDING) return { order }
      order.orderState = state
      const buyer = world.accounts.get(order.uid)
      if (state === SUCCESS && buyer) {
        buyer.bells += order.bell
        note(world, bellKey(order.uid), {
          orderNo: order.orderNo,
          tradeType: KIND.charge,
          direction: 1,
          amount: order.bell,
          title: '铃钱充值',
          desc: '扫码支付',
        })
      }
      return { order }
    },
  },
  '/pay/withdraw/info': ({ user, world }) => ({
    realName: '张小狸',
    alipayAccount: ledger(world).alipay.get(user.uid) ?? '',
    hasBindWechat: user.outside.wechat !== undefined,
    needRebind: false,
    agreements: [{ title: '《提现服务协议》', url: 'https://www.kivo.example/agreement/withdraw.html' }],
  }),
  '/pay/withdraw': (call) =>
    payOut(call, userKey(call.user.uid), Number(call.fields.amount) * 100, KIND.withdraw, '提现'),
  '/account/bindAlipay'({ fields, user, world }) {
    ledger(world).alipay.set(user.uid, fields.alipayAccount ?? '')
  },
  '/pay/account/bill/page'(call) {
    const { fields, user, world } = call
    const type = Number(fields.type)
    const key =
      type === ISLAND.type
        ? islandKey(islandOf(call).id)
        : type === MILEAGE.type
          ? userKey(user.uid)
          : bellKey(user.uid)
    const { list, page } = numberedPage(
      ledger(world).bills.get(key) ?? [],
      fields.p,
      Number(fields.size) || 10,
    )
    return { list: list.map(billRecord(type === BELL.type ? BELL.name : MILEAGE.name)), page }
  },
  '/pay/island/account': (call) => ({
    hasOpenGifts: true,
    wallet: walletOf(purseOf(call.world, islandKey(islandOf(call).id))),
  }),
  '/pay/transfer/island-transfer'(call) {
    const island = islandOf(call)
    if (island.uid !== call.user.uid) refuse(STATUS.noPermission, '只有群主可以转出')
    const { settled } = purseOf(call.world, islandKey(island.id))
    const reply = payOut(call, islandKey(island.id), settled, KIND.ledger, '转出至群主')
    const own = purseOf(call.world, userKey(call.user.uid))
    own.settled += settled
    own.earned += settled
    return reply
  },
}
