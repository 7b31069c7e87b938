/*
 * Serves an island's mall: showing goods, selling them for points or bells, managing the shelves,
 * and listing, exporting and delivering orders. A request is first resolved to its island and
 * goods, with a permission check where managers act, and then changes the shared shelves in place,
 * so later requests see the result. A purchase looks for obstacles, takes the payment, and only
 * then lowers the stock, records the order and grants a role. Goods and orders leave as records
 * built for the client, not as they are stored.
 */
import type { Goods, MallInfo, Order } from '../../../app/gadget/mall/api'
import { PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { balanceOf, KIND, newOrderNo, pot, transfer } from '../ledger'
import { islandFor, islandOf, memberOf } from '../lookup'
import { setRole } from '../membership'
import { pageOf } from '../paging'
import { may } from '../permissions'
import { facesIn, flag } from '../records'
import { spreadsheet } from '../spreadsheet'
import type { Account, Island, Member } from '../types'
import {
  DELIVERY,
  goodsIn,
  KIND_OF_GOODS,
  PAID_IN,
  SHELF,
  shelvesOf,
  type StoredGoods,
  type StoredOrder,
} from './mall-shelves'
import { timeText } from './points'
import { BIZ, ledgerOf, movePoints, nameOf } from './points-ledger'

const NOT_A_MEMBER = -15_001
const BALANCE_TOO_LOW = 15_351
const MANAGER_SCENE = 'manage_goods'
const LAUNCH = { now: 1, timed: 2 }
/**
 * The order list's type for a member's own orders; other values ask for everybody's and need the
 * administrator permission.
 */
const OWN_ORDERS = 2
const DAY_SECONDS = 86_400

type Caller = Call<Account | undefined>

/** The goods that a call names, with their island and all that lies beside them. */
function namedGoods(call: Caller, island = islandOf(call)) {
  const shelves = shelvesOf(call.world, island)
  // Deleted goods are found as well: buying them is stopped later by their state, and managers are
  // stopped in managedGoods.
  const goods = goodsIn(shelves, call.fields.goodsId) ?? refuse(STATUS.refused, '商品不存在')
  return { island, shelves, goods }
}

/**
 * Passing the island from islandFor replaces the default lookup, so the permission is checked
 * before the goods are searched.
 */
const managedGoods = (call: Call) => {
  const found = namedGoods(call, islandFor(call, PERMISSION.ADMINISTRATOR))
  return found.goods.state === SHELF.deleted ? refuse(STATUS.refused, '商品已删除') : found
}

/**
 * Counts orders, which equals pieces bought, since each purchase writes one order for one piece.
 */
const countOf = (orders: StoredOrder[], goodsId: number, uid: number) =>
  orders.filter((order) => order.goodsId === goodsId && order.uid === uid).length

/**
 * Gives undefined both for goods without a role and for goods whose role the island no longer has.
 */
function roleOf(island: Island, { roleId, validity }: StoredGoods) {
  const role = island.roles.find(({ id }) => id === roleId)
  return role && { id: role.id, name: role.title, color: role.color, fancyColor: role.fancyColor, validity }
}

function goodsRecord({ world, user }: Caller, island: Island, goods: StoredGoods): Goods {
  // The role's id and validity are taken out here because they travel inside the role record
  // instead. The rest passes through, including mtime, which the client needs for buying.
  const { launchTime, enableBuyMemo, specRoleIds, roleId: _roleId, validity: _validity, ...fields } = goods
  return {
    ...fields,
    cover: goods.images[0] ?? '',
    role: roleOf(island, goods),
    enableBuyMemo: flag(enableBuyMemo),
    launchType: launchTime ? LAUNCH.timed : LAUNCH.now,
    launchTime: launchTime ? timeText(launchTime) : '',
    launchTimeTs: launchTime || '',
    specRoleIds,
    specRoles: island.roles.filter(({ id }) => specRoleIds.includes(id)).map(({ title }) => ({ title })),
    curUser: { boughtAmount: countOf(shelvesOf(world, island).orders, goods.id, user?.uid ?? 0) },
    island: { cover: island.coverUrl, name: island.title },
  }
}

function orderRecord({ world }: Caller, island: Island, order: StoredOrder): Order {
  // The lookup can't miss as long as goods are never taken out of the list: deleting only changes
  // the state, and sorting keeps the goods that it wasn't told about.
  const goods = goodsIn(shelvesOf(world, island), order.goodsId)!
  const { orderNo, uid, amount, memo, time, operator, isDone } = order
  return {
    orderNo,
    goods: {
      id: goods.id,
      name: goods.name,
      cover: goods.images[0] ?? '',
      payType: goods.payType,
      role: roleOf(island, goods),
    },
    buyer: { uid, nickname: facesIn(world, island, uid).nickName, risk: uid % 7 === 0 },
    amount,
    memo,
    deliverState: isDone ? DELIVERY.done : DELIVERY.waiting,
    transTime: timeText(time),
    operator: operator && { name: facesIn(world, island, operator.uid).nickName },
    operateTime: operator && timeText(operator.time),
  }
}

/**
 * Accepts an optional minus and digits only, so a missing text, an empty one and "3.5" are
 * refused. With a minimum of -1, "-1" passes and "-2" doesn't.
 */
const wholeIn = (text: string | undefined, min: number) =>
  /^-?\d+$/.test(text ?? '') && Number(text) >= min
    ? Number(text)
    : refuse(STATUS.refused, '请输入正确的数字')

/** The fields that a goods form sends; those that are missing stay as they are. */
function describe(goods: StoredGoods, { fields }: Call) {
  const { name, images, description, price, inventory, enableBuyMemo, buyLimit, specRoleIds } = fields
  // The new values are all worked out before Object.assign runs, so one refused field leaves the
  // goods wholly unchanged. The version goes up even if no field was sent, and buyers who hold the
  // old one must confirm again.
  Object.assign(goods, {
    ...(name !== undefined && { name: name || refuse(STATUS.refused, '请输入商品名称') }),
    ...(images !== undefined && { images: images.split(',').filter(Boolean) }),
    ...(description !== undefined && { description }),
    ...(price !== undefined && { price: wholeIn(price, 1) }),
    ...(inventory !== undefined && { inventory: wholeIn(inventory, -1) }),
    ...(enableBuyMemo !== undefined && { enableBuyMemo: enableBuyMemo === '1' }),
    ...(buyLimit !== undefined && { buyLimit: wholeIn(buyLimit, 0) }),
    ...(specRoleIds !== undefined && { specRoleIds: (JSON.parse(specRoleIds) as unknown[]).map(Number) }),
    mtime: goods.mtime + 1,
  })
}

/**
 * A timed launch needs a time in milliseconds, as it is compared with Date.now(); for any other
 * launch type the result is 0, on sale at once.
 */
const launchIn = ({ launchType, launchTime }: Call['fields']) =>
  Number(launchType) === LAUNCH.timed ? wholeIn(launchTime, 1) : 0

/** Why the goods can't be sold to this member now. */
function obstacle(goods: StoredGoods, member: Member, orders: StoredOrder[], mtime: string | undefined) {
  // The first obstacle found is the one reported.
  if (goods.state !== SHELF.on) return '商品已下架'
  // A buyer must have seen the current price and terms. A missing version becomes NaN and is
  // refused too.
  if (Number(mtime) !== goods.mtime) return '商品信息已更新，请重新确认'
  if (goods.launchTime > Date.now()) return '商品尚未开售'
  if (goods.inventory === 0) return '库存不足'
  // With a limit of 2, the third purchase is refused because 2 orders are already there. A limit
  // of 0 skips the check.
  if (goods.buyLimit && countOf(orders, goods.id, member.uid) >= goods.buyLimit) return '超出购买上限'
  const isFree = !goods.specRoleIds.length || member.roleIds.some((id) => goods.specRoleIds.includes(id))
  return isFree ? undefined : '不满足购买身份组条件'
}

/** Moves the price: points into the island's pool, bells to its account. */
function pay(call: Call, island: Island, member: Member, { name, price, payType }: StoredGoods) {
  if (payType === PAID_IN.bells) {
    const purse = pot.bells(member.uid)
    // Nothing has moved yet at this point, and refuse must end the call here, or the transfer
    // below would go ahead.
    if (balanceOf(call.world, purse) < price) refuse(BALANCE_TOO_LOW, '铃钱余额不足')
    const bill = { tradeType: KIND.mall, amount: price, title: `购买${name}`, desc: island.title }
    transfer(call.world, purse, pot.waiting(pot.island(island.id)), bill)
    return
  }
  const ledger = ledgerOf(call, island)
  if (!ledger.config?.open) refuse(STATUS.refused, '未开启积分系统')
  // movePoints would refuse this as well, but with the general status; checking first gives the
  // client the code for a low balance.
  if (member.points < price) refuse(BALANCE_TOO_LOW, `${nameOf(ledger)}不足`)
  // The negative change takes the price from the member and puts it back into the island's pool.
  movePoints(ledger, member, -price, { bizType: BIZ.goods, desc: { name } })
}

/**
 * Entries with an open method cope with a call without a user, while the plain functions read
 * call.user directly.
 */
export const mall: Endpoints = {
  '/island/mall/basic-info': {
    open(call): MallInfo {
      const island = islandOf(call)
      const ledger = ledgerOf(call, island)
      // Without a user, uid 0 stands in, and points fall back to 0 if no such member is found.
      const uid = call.user?.uid ?? 0
      return {
        pointsFeatureOpen: Boolean(ledger.config?.open),
        businessAllow: island.packs.length > 0 || shelvesOf(call.world, island).goods.length > 0,
        pointName: nameOf(ledger),
        point: island.members.get(uid)?.points ?? 0,
        bellBalance: balanceOf(call.world, pot.bells(uid)),
        enabledPayByBellForMallCustomGoods: true,
      }
    },
  },
  '/island/mall/goods/list': {
    open(call) {
      const { scene, state, context, size } = call.fields
      const island = islandOf(call)
      const isManager = scene === MANAGER_SCENE
      // Only the manager scene can show goods that are off the shelf, so it must pass the
      // permission check first.
      if (isManager) islandFor(call, PERMISSION.ADMINISTRATOR)
      const { goods } = shelvesOf(call.world, island)
      // The cursor names the last goods given: others may come off the shelf between two pages.
      const start = context ? goods.findIndex(({ id }) => id === Number(context)) + 1 : 0
      // Managers may ask for one state, and 0 or no state means all but the deleted. Everyone else
      // gets goods on the shelf, including those whose launch is still ahead.
      const wanted = isManager ? Number(state) || 0 : SHELF.on
      const rows = goods
        .slice(start)
        .filter((one) => one.state !== SHELF.deleted && (!wanted || one.state === wanted))
      // The rows already begin after the cursor, so pageOf gets none and only cuts the page to
      // size.
      const { list, hasMore } = pageOf(rows, undefined, Number(size) || 15)
      return {
        list: list.map((one) => goodsRecord(call, island, one)),
        hasMore,
        context: hasMore ? String(list.at(-1)?.id) : '',
      }
    },
  },
  '/island/mall/goods/info': {
    open(call) {
      const { island, goods } = namedGoods(call)
      return goodsRecord(call, island, goods)
    },
  },
  '/island/mall/goods/buy'(call) {
    const { fields, user, world } = call
    const { island, shelves, goods } = namedGoods(call)
    const member = island.members.get(user.uid) ?? refuse(NOT_A_MEMBER, '非当前群成员')
    const problem = obstacle(goods, member, shelves.orders, fields.mtime)
    if (problem) refuse(STATUS.refused, problem)
    // Payment can still be refused, so it must come before the stock, the sales count and the
    // orders change.
    pay(call, island, member, goods)
    // Unlimited goods stay at -1. A sale leaves mtime alone, so other buyers with the goods open
    // needn't confirm again.
    if (goods.inventory > 0) goods.inventory--
    goods.salesVol++
    // Put in front to keep the orders newest first. Role goods are done at once, as the role is
    // granted below and nobody has to deliver anything.
    shelves.orders.unshift({
      orderNo: newOrderNo(world),
      goodsId: goods.id,
      uid: user.uid,
      amount: goods.price,
      memo: fields.memo ?? '',
      time: Date.now(),
      isDone: goods.type === KIND_OF_GOODS.role,
    })
    if (!goods.roleId) return
    // A validity of 30 days becomes 2,592,000 seconds; goods without a time limit pass -1.
    const seconds = goods.validity > 0 ? goods.validity * DAY_SECONDS : -1
    setRole(world, call.publish, island, member, { roleId: goods.roleId, holds: true, seconds })
  },

  '/island/mall/goods/create'(call) {
    const { fields, world } = call
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    // Starting values for what the form may leave out. An empty, zero or unreadable validity
    // becomes -1, and describe lifts mtime from 0 to 1.
    const goods: StoredGoods = {
      id: world.nextNumber(),
      name: '',
      images: [],
      description: '',
      price: 0,
      payType: Number(fields.payType),
      type: Number(fields.type),
      roleId: Number(fields.refId) || 0,
      validity: Number(fields.validity) || -1,
      inventory: -1,
      salesVol: 0,
      enableBuyMemo: false,
      launchTime: launchIn(fields),
      buyLimit: 0,
      specRoleIds: [],
      state: SHELF.on,
      mtime: 0,
    }
    // Must run before the goods are shelved, so that a refused form leaves nothing behind in the
    // mall.
    describe(goods, call)
    shelvesOf(world, island).goods.unshift(goods)
    return { id: goods.id }
  },
  '/island/mall/goods/edit': (call) => describe(managedGoods(call).goods, call),
  '/island/mall/goods/delete': (call) => void (managedGoods(call).goods.state = SHELF.deleted),
  '/island/mall/goods/sort-all'(call) {
    const shelves = shelvesOf(call.world, islandFor(call, PERMISSION.ADMINISTRATOR))
    const ids = (call.fields.goodsIds ?? '').split(',').map(Number)
    // Ids that match no goods simply drop out.
    const sorted = ids.flatMap((id) => goodsIn(shelves, id) ?? [])
    // Goods that weren't named follow in their old order: with 1, 2, 3, 4 on the shelves, "3,1"
    // gives 3, 1, 2, 4. Leaving them out would lose them and break the orders that point to them.
    shelves.goods = [...sorted, ...shelves.goods.filter((goods) => !sorted.includes(goods))]
  },
  '/island/mall/goods-shelf/release'(call) {
    const { goods } = managedGoods(call)
    // An unlimited stock of -1 may go back on the shelf; only an exact 0 is held back.
    if (goods.inventory === 0) refuse(STATUS.refused, '库存不足，请先设置库存数量')
    // launchIn may refuse the time, which happens before any field is assigned. The launch is set
    // anew by each release, and the raised version makes buyers confirm again.
    Object.assign(goods, { state: SHELF.on, launchTime: launchIn(call.fields), mtime: goods.mtime + 1 })
  },
  '/island/mall/goods-shelf/off-shelf': (call) => void (managedGoods(call).goods.state = SHELF.off),

  '/island/mall/island/order/flow'(call) {
    const { type, deliverState, orderNo, context, size } = call.fields
    const island = islandOf(call)
    const isOwn = Number(type) === OWN_ORDERS
    if (!isOwn && !may(island, call.user.uid, PERMISSION.ADMINISTRATOR))
      refuse(STATUS.noPermission, '没有权限')
    // A deliverState that is missing or 0 lets both kinds through; 1 keeps the waiting orders and
    // 2 the done ones.
    const rows = shelvesOf(call.world, island).orders.filter(
      (order) =>
        (!isOwn || order.uid === call.user.uid) &&
        (!Number(deliverState) || order.isDone === (Number(deliverState) === DELIVERY.done)) &&
        (!orderNo || order.orderNo === orderNo),
    )
    const { list, ...page } = pageOf(rows, context, Number(size) || 10)
    return { ...page, list: list.map((order) => orderRecord(call, island, order)) }
  },
  '/island/mall/island/order/export'(call) {
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    const rows = shelvesOf(call.world, island).orders.map((order) => {
      // Going through the order record gives the table the same nicknames and time format as the
      // order list.
      const { orderNo, goods, buyer, amount, memo, transTime } = orderRecord(call, island, order)
      return [orderNo, goods.name, buyer?.nickname ?? '', amount, memo ?? '', transTime]
    })
    const table = spreadsheet([['订单号', '商品', '买家', '数量', '备注', '下单时间'], ...rows])
    return { excelUrl: call.storage.keep(`/data/Orders_${island.id}.xlsx`, table) }
  },
  '/island/mall/order/delivery'(call) {
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    const { uid } = memberOf(island, call.user.uid)
    const { orders } = shelvesOf(call.world, island)
    const order =
      orders.find(({ orderNo }) => orderNo === call.fields.orderNo) ?? refuse(STATUS.refused, '订单不存在')
    // A second delivery finds the order as the first has left it.
    if (!order.isDone) Object.assign(order, { isDone: true, operator: { uid, time: Date.now() } })
    return { order: orderRecord(call, island, order) }
  },
}
