/** What the islands' malls hold. */
import type { Id } from '../../../app/core/types'
import { randomFrom } from '../pictures'
import type { Island } from '../types'
import { perWorld, type World } from '../world'

export const KIND_OF_GOODS = { role: 1, custom: 2 }
export const PAID_IN = { points: 1, bells: 2 }
/**
 * Deleted goods keep their entry in the list with this state, because older orders still look up
 * their name and cover by id.
 */
export const SHELF = { on: 1, off: -1, deleted: -2 }
export const DELIVERY = { waiting: 1, done: 2 }

export interface StoredGoods {
  id: number
  name: string
  images: string[]
  description: string
  price: number
  payType: number
  type: number
  /** The role that a purchase grants, and for how many days. */
  roleId: number
  /**
   * In days. Anything not above 0 is handed on as -1 seconds when the role is granted.
   */
  validity: number
  /**
   * -1 stands for goods without a stock limit: buying is refused at exactly 0, and only counts
   * above 0 go down.
   */
  inventory: number
  salesVol: number
  enableBuyMemo: boolean
  /** 0 for goods that were on sale at once. */
  launchTime: number
  buyLimit: number
  /**
   * Empty when everyone may buy; otherwise holding one of these roles is enough.
   */
  specRoleIds: number[]
  state: number
  /**
   * A version number, not a time. Edits and releases raise it by 1, and a buyer must send back the
   * current one.
   */
  mtime: number
}

export interface StoredOrder {
  orderNo: string
  goodsId: number
  uid: number
  /**
   * The price at the moment of the sale, so a later change of price leaves past orders alone.
   */
  amount: number
  memo: string
  time: number
  /** Who has delivered it, and when. */
  operator?: { uid: number; time: number }
  isDone: boolean
}

export interface Shelves {
  /** In the order in which the mall shows them. */
  goods: StoredGoods[]
  /** Newest first. */
  orders: StoredOrder[]
}

const HOUR = 3_600_000
const SEEDED_ISLAND = 1001

/** Goods as they are seeded, with the roles by their titles. */
type Plan = Partial<Omit<StoredGoods, 'roleId' | 'specRoleIds'>> & {
  name: string
  price: number
  role?: string
  onlyFor?: string[]
  startsIn?: number
}

const PLANS: Plan[] = [
  { name: '身份组-团本固定队', price: 300, role: '团本固定队', validity: 30, salesVol: 12 },
  {
    name: '团长手写明信片',
    price: 120,
    inventory: 3,
    buyLimit: 2,
    enableBuyMemo: true,
    salesVol: 27,
    images: ['明信片 正面', '明信片 背面', '邮戳'],
    description: '团长亲手写，盖云上公会的邮戳。\n请在备注里写下收件人和想听的一句话，每周五统一寄出。',
  },
  {
    name: '云朵抱枕（限量二十个，绣着每一位开荒成员的名字，洗了也不会掉色）',
    price: 4990,
    payType: PAID_IN.bells,
    inventory: 20,
    enableBuyMemo: true,
    description: '软的。\n'.repeat(3) + '填充可水洗，枕套可拆。'.repeat(45),
  },
  { name: '身份组-攻略组', price: 990, payType: PAID_IN.bells, role: '攻略组', salesVol: 4 },
  { name: '周末团本优先报名券', price: 80, inventory: 50, startsIn: 26 * HOUR },
  { name: '开服纪念徽章', price: 200, inventory: 0, salesVol: 100 },
  { name: '副团长的私房攻略', price: 60, onlyFor: ['副团长'] },
  { name: '旧版公会旗', price: 30, inventory: 5, state: SHELF.off, salesVol: 9 },
  ...Array.from({ length: 14 }, (_, place): Plan => ({
    name: `表情贴纸第${14 - place}弹`,
    price: 10 + place,
    salesVol: 60 - place,
  })),
]

export const photoOf = (world: World, name: string) =>
  `${world.origin}/picture/photo/${encodeURIComponent(name)}.png`

/**
 * Defaults stand before the plan's own fields, so the plan wins; pictures, roles and launch time
 * come after them because they are worked out from the plan. A startsIn of 0 stays 0, which means
 * on sale at once.
 */
function plant(world: World, island: Island, plan: Plan): StoredGoods {
  const { role, onlyFor = [], startsIn = 0, images = [plan.name], ...fields } = plan
  // A missing or unknown title gives 0, and a roleId of 0 means that a purchase grants no role.
  const idOf = (title?: string) => island.roles.find((one) => one.title === title)?.id ?? 0
  return {
    id: world.nextNumber(),
    description: '',
    payType: PAID_IN.points,
    type: role ? KIND_OF_GOODS.role : KIND_OF_GOODS.custom,
    validity: -1,
    inventory: -1,
    salesVol: 0,
    enableBuyMemo: false,
    buyLimit: 0,
    state: SHELF.on,
    mtime: 1,
    ...fields,
    images: images.map((name) => photoOf(world, name)),
    roleId: idOf(role),
    specRoleIds: onlyFor.map(idOf),
    launchTime: startsIn && Date.now() + startsIn,
  }
}

/** Orders of earlier days; the newest still wait. */
function plantOrders(world: World, island: Island, goods: StoredGoods[]): StoredOrder[] {
  const random = randomFrom('mall orders')
  // Members whose account is marked as a bot don't buy; a member without an account still counts.
  const people = [...island.members.keys()].filter((uid) => !world.accounts.get(uid)?.bot)
  return Array.from({ length: 24 }, (_, place) => {
    // Orders go round the first four plans only, so reordering PLANS changes which goods have a
    // history.
    const { id: goodsId, price: amount, roleId, enableBuyMemo } = goods[place % 4]!
    // Place 0 lies 7 hours back and place 23 lies 168 hours back, which gives the newest-first
    // order that the shelves promise.
    const time = Date.now() - (place + 1) * 7 * HOUR
    // Role goods count as delivered at once and get no operator. If the island has both roles,
    // places 1, 2 and 5 are the ones left waiting.
    const isDone = place > 5 || roleId > 0
    return {
      orderNo: `KV${time}${place}`,
      goodsId,
      uid: people[Math.floor(random() * people.length)]!,
      amount,
      memo: enableBuyMemo ? '寄到老地址，谢谢团长！' : '',
      time,
      isDone,
      operator: isDone && !roleId ? { uid: island.uid, time: time + 2 * HOUR } : undefined,
    }
  })
}

const kept = perWorld((world) => {
  const island = world.islands.get(SEEDED_ISLAND)
  const goods = island ? PLANS.map((plan) => plant(world, island, plan)) : []
  const orders = island ? plantOrders(world, island, goods) : []
  return new Map<number, Shelves>([[SEEDED_ISLAND, { goods, orders }]])
})

export function shelvesOf(world: World, { id }: Pick<Island, 'id'>): Shelves {
  const shelves = kept(world).get(id) ?? { goods: [], orders: [] }
  // Fresh shelves must be stored, or goods created on them would be gone at the next call.
  kept(world).set(id, shelves)
  return shelves
}

/**
 * Finds deleted goods too, so callers that mind must look at the state. A missing id becomes NaN,
 * which equals no id.
 */
export const goodsIn = ({ goods }: Shelves, goodsId: Id | undefined) =>
  goods.find(({ id }) => id === Number(goodsId))

/**
 * The stock isn't looked at, so sold-out goods still count as on sale.
 */
export const isOnSale = ({ state, launchTime }: StoredGoods) => state === SHELF.on && launchTime <= Date.now()
