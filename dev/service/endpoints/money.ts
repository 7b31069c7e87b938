import { PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { balanceOf, billsOf, DIRECTION, KIND, newOrderNo, pot, transfer, type Bill } from '../ledger'
import { islandFor, islandOf } from '../lookup'
import { numberedPage } from '../paging'
import { perWorld, type World } from '../world'

const KIND_NAMES: Record<number, string> = { 10: '充值', 20: '礼物', 30: '转账', 40: '提现', 80: '消费' }
const ORDER = { waiting: 1, paid: 2, failed: 3, closed: 4 }
const BILL = { processing: 1, success: 2 }
const BILL_TYPE = { bells: 1, mileage: 2, island: 3 }
const CODE_SECONDS = 300
const MIN_BELLS = 1000
/** Mileage points for a yuan, of which at least one is paid out. */
const YUAN = 100
const DAY = 86_400_000

const GOODS = [1000, 6000, 12_800, 32_800, 64_800].map((bell) => ({ bell, payAmount: bell / 10 }))
const agreement = (name: string, page: string) => ({
  title: `《${name}》`,
  url: `https://www.kivo.example/agreement/${page}.html`,
})

interface Order {
  orderNo: string
  uid: number
  bell: number
  amount: number
  orderState: number
  ctime: number
}
const records = perWorld(() => ({ orders: new Map<string, Order>(), alipay: new Map<number, string>() }))

const billRecord = (bill: Bill, currencyDesc: string) => ({
  orderNo: bill.orderNo,
  tradeType: bill.tradeType,
  tradeTypeDesc: KIND_NAMES[bill.tradeType],
  orderState: bill.isProcessing ? BILL.processing : BILL.success,
  orderStateDesc: bill.isProcessing ? '处理中' : '已完成',
  direction: bill.direction,
  title: bill.title,
  desc: bill.desc,
  amount: bill.amount,
  currencyDesc,
  transTime: new Date(bill.time).toLocaleString('sv'),
})

function mileageOf(world: World, owner: string) {
  const mileageSettle = balanceOf(world, owner)
  const mileageWaitSettle = balanceOf(world, pot.waiting(owner))
  const paidOut = billsOf(world, owner).filter(({ direction }) => direction === DIRECTION.out)
  const mileageIncome = paidOut.reduce((sum, { amount }) => sum + amount, mileageSettle + mileageWaitSettle)
  return { mileageIncome, mileageSettle, mileageWaitSettle }
}

/** Whose bills a call asks for. */
function bookOf(call: Call) {
  const { fields, user } = call
  const type = Number(fields.type)
  if (type === BILL_TYPE.island) return pot.island(islandFor(call, PERMISSION.ADMINISTRATOR).id)
  return type === BILL_TYPE.mileage ? pot.mileage(user.uid) : pot.bells(user.uid)
}

export const money: Endpoints = {
  '/pay/user/account': ({ user, world }) => ({
    bellBalance: balanceOf(world, pot.bells(user.uid)),
    ...mileageOf(world, pot.mileage(user.uid)),
  }),
  '/pay/recharge/base-info': ({ user, world }) => ({
    goods: GOODS,
    channels: [1, 2],
    bellBalance: balanceOf(world, pot.bells(user.uid)),
    agreements: [agreement('铃钱充值协议', 'recharge')],
  }),
  '/pay/recharge/order'({ fields, user, world }) {
    const bell = Number(fields.bell)
    if (!Number.isInteger(bell) || bell < MIN_BELLS) refuse(STATUS.refused, '充值数量最低10铃钱')
    const order: Order = {
      orderNo: newOrderNo(world),
      uid: user.uid,
      bell,
      amount: bell / 10,
      orderState: ORDER.waiting,
      ctime: Date.now(),
    }
    records(world).orders.set(order.orderNo, order)
    const codeUrl = `${world.origin}/pay/page?orderNo=${order.orderNo}`
    return { payParam: { orderNo: order.orderNo }, code: { codeUrl, expireTime: CODE_SECONDS } }
  },
  '/pay/recharge/order/query'({ fields, user, world }) {
    const order = records(world).orders.get(fields.orderNo ?? '')
    if (!order || order.uid !== user.uid) refuse(STATUS.refused, '订单不存在')
    return { order }
  },
  /** What the phone opens that has scanned the code: `state` ends the order, 2 paid, 3 failed, 4 closed. */
  'GET /pay/page': {
    open({ fields, world }) {
      const order = records(world).orders.get(fields.orderNo ?? '')
      if (!order) refuse(STATUS.refused, '订单不存在')
      if (order.orderState !== ORDER.waiting) return { order }
      order.orderState = Number(fields.state) || ORDER.paid
      if (order.orderState === ORDER.paid) {
        transfer(world, pot.outside, pot.bells(order.uid), {
          orderNo: order.orderNo,
          tradeType: KIND.charge,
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
    alipayAccount: records(world).alipay.get(user.uid) ?? '',
    hasBindWechat: user.outside.wechat !== undefined,
    needRebind: false,
    agreements: [agreement('提现服务协议', 'withdraw')],
  }),
  '/account/bindAlipay'({ fields, user, world }) {
    records(world).alipay.set(user.uid, fields.alipayAccount ?? '')
  },
  '/pay/withdraw'({ fields, user, world }) {
    const points = Number(fields.amount)
    const own = pot.mileage(user.uid)
    if (!Number.isInteger(points) || points < YUAN) refuse(STATUS.refused, '最低提现1.00元')
    if (points * 100 > balanceOf(world, own)) refuse(STATUS.refused, '可提现余额不足')
    const isToday = ({ tradeType, time }: Bill) => tradeType === KIND.withdraw && time > Date.now() - DAY
    if (billsOf(world, own).some(isToday)) refuse(STATUS.refused, '每天只能提现1次')
    const way = Number(fields.channelType) === 1 ? '支付宝' : '微信'
    const { orderNo, time } = transfer(world, own, pot.outside, {
      tradeType: KIND.withdraw,
      amount: points * 100,
      title: `提现到${way}`,
      desc: '预计48小时内到账',
      isProcessing: true,
    })
    return { order: { orderNo, amount: points, ctime: time } }
  },
  '/pay/account/bill/page'(call) {
    const { fields, world } = call
    const { list, page } = numberedPage(billsOf(world, bookOf(call)), fields.p, Number(fields.size) || 10)
    const currency = Number(fields.type) === BILL_TYPE.bells ? '铃钱' : '里程'
    return { list: list.map((bill) => billRecord(bill, currency)), page }
  },

  '/pay/island/account'(call) {
    const island = islandOf(call)
    return { hasOpenGifts: island.giftsOpen, wallet: mileageOf(call.world, pot.island(island.id)) }
  },
  '/pay/transfer/island-transfer'(call) {
    const { user, world } = call
    const island = islandOf(call)
    if (island.uid !== user.uid) refuse(STATUS.noPermission, '只有群主可以转出')
    const amount = balanceOf(world, pot.island(island.id))
    if (!amount) refuse(STATUS.refused, '可转账里程不足')
    const { orderNo, time } = transfer(world, pot.island(island.id), pot.mileage(user.uid), {
      tradeType: KIND.ledger,
      amount,
      title: '群收入转给群主',
      desc: `${island.title}（${island.gNo}）`,
    })
    return { order: { orderNo, amount, ctime: time } }
  },
}
