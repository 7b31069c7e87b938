import type { RequestOptions } from '@/core/requests/http'
import { newRow, once, removal } from '@/core/requests/outcome'
import type { Flag, Id, NameColor } from '@/core/types'
import { QUIET, type Cursor, type CursorPage } from '../runtime/api'
import { DELIVER_STATE_TYPE, GOODS_LIST_SCENE, LAUNCH_STATE_TYPE } from '../runtime/mall-constants'
import { apiRequest } from '../runtime/requests'

type InIsland = { islandId: Id }
type OneGoods = InIsland & { goodsId: Id }

/** An island's mall, and what the user can spend there. */
export interface MallInfo {
  /** Points buy goods, and the wallet shows them. */
  pointsFeatureOpen: boolean
  /** The same for bells. */
  businessAllow: boolean
  pointName: string
  point: number
  /** Hundredths of a bell. */
  bellBalance: number
  enabledPayByBellForMallCustomGoods: boolean
}

/** The role that goods grant. */
export interface GrantedRole extends NameColor {
  id: number
  name: string
  /** In days; -1 for good. */
  validity: number
}

export interface Goods {
  id: number
  name: string
  images: string[]
  cover: string
  description?: string
  /** Points, or hundredths of a bell. */
  price: number
  /** A `PAY_TYPE` value. */
  payType: number
  /** A `GOODS_TYPE` value. */
  type: number
  role?: GrantedRole | null
  /** What is left; -1 without limit. */
  inventory: number
  salesVol: number
  enableBuyMemo: Flag
  /** A `LAUNCH_TYPE` value. */
  launchType: number
  /** The set time as the service writes it, and in milliseconds. */
  launchTime?: string
  launchTimeTs?: number | ''
  /** The most that one member may buy; 0 without limit. */
  buyLimit: number
  /** Only who holds one of these roles may buy; empty for everybody. */
  specRoleIds?: Id[] | null
  specRoles?: { title: string }[] | null
  /** A `LAUNCH_STATE_TYPE` value. */
  state: number
  /** Changes with every edit; a purchase says which state of the goods it means. */
  mtime: Id
  curUser?: { boughtAmount?: number } | null
  island?: { cover?: string; name: string }
}

export interface Order {
  orderNo: string
  goods: Pick<Goods, 'id' | 'name' | 'cover' | 'payType'> & {
    role?: Pick<GrantedRole, 'name' | 'validity'> | null
  }
  buyer?: { uid: number; nickname: string; risk?: boolean }
  amount: number
  memo?: string
  /** A `DELIVER_STATE_TYPE` value. */
  deliverState: number
  transTime: string
  operator?: { name: string } | null
  operateTime?: string
}

/** What a goods form sends; numbers that somebody typed stay texts. */
export interface GoodsFields {
  name: string
  /** Addresses, joined by commas. */
  images: string
  description: string
  price: Id
  type: number
  inventory: Id
  enableBuyMemo: Flag
  buyLimit: Id
  /** JSON text of a list. */
  specRoleIds: string
}
export interface NewGoodsFields extends GoodsFields {
  refId: Id
  payType: number
  validityUnit: number
  validity: Id
  launchType: number
  launchTime: number | ''
}

/** The balance doesn't cover a purchase. */
export const BALANCE_TOO_LOW = 15_351
export const NOT_A_MEMBER = -15_001
/** Whose orders are listed. */
export const ORDER_FLOW_TYPE = { ISLAND: 1, OWN: 2 } as const

export const getMallBasicInfo = (fields: InIsland) =>
  apiRequest.post<MallInfo>('/island/mall/basic-info', fields)

export const listGoods = ({
  state = LAUNCH_STATE_TYPE.all,
  scene = GOODS_LIST_SCENE.goods,
  ...fields
}: InIsland & Cursor & { state?: number; scene?: string }) =>
  apiRequest.post<CursorPage<Goods>>(
    '/island/mall/goods/list',
    { ...fields, state, scene },
    { needs: { list: [{ id: 0, price: 0, images: [] }] } },
  )
export const getGoodsInfo = (fields: OneGoods, options?: RequestOptions) =>
  apiRequest.post<Goods>('/island/mall/goods/info', fields, {
    ...options,
    needs: { id: 0, price: 0, images: [] },
  })

/** Who has made goods isn't told. */
export const createGoods = /* @__PURE__ */ once(
  (fields: InIsland & NewGoodsFields) =>
    apiRequest.post<{ id: number }>('/island/mall/goods/create', { ...fields }),
  ({ islandId, name, price, payType, type }) =>
    newRow({
      read: async (size) => (await listGoods({ islandId, scene: GOODS_LIST_SCENE.manage, size })).list,
      shown: { name, price, payType, type },
      replyOf: ({ id }) => ({ id }),
    }),
)
/** Changes the given fields only. */
export const editGoods = (fields: OneGoods & Partial<GoodsFields>) =>
  apiRequest.post('/island/mall/goods/edit', fields)
export const deleteGoods = /* @__PURE__ */ removal(
  (fields: OneGoods, options) => apiRequest.post('/island/mall/goods/delete', fields, options),
  async (goods) => (await getGoodsInfo(goods, QUIET)).state !== LAUNCH_STATE_TYPE.deleted,
  ({ islandId }) => listGoods({ islandId, scene: GOODS_LIST_SCENE.manage }),
)
export const sortAllGoods = ({ goodsIds, ...fields }: InIsland & { goodsIds: Id[] }) =>
  apiRequest.post('/island/mall/goods/sort-all', { ...fields, goodsIds: goodsIds.join() })
/** Puts goods on sale, at once or at a set time. */
export const releaseGoods = (fields: OneGoods & { launchType: number; launchTime?: number }) =>
  apiRequest.post('/island/mall/goods-shelf/release', fields)
export const offShelfGoods = (fields: OneGoods) =>
  apiRequest.post('/island/mall/goods-shelf/off-shelf', fields)

export const listOrderFlow = (
  fields: InIsland & Cursor & { type: number; deliverState: number; orderNo?: string },
) =>
  apiRequest.post<CursorPage<Order>>('/island/mall/island/order/flow', fields, {
    needs: { list: [{ goods: {} }] },
  })
export const buyGoods = /* @__PURE__ */ once(
  (fields: OneGoods & { mtime: Id; memo: string }) =>
    apiRequest.post('/island/mall/goods/buy', fields, { disableToastCode: [BALANCE_TOO_LOW] }),
  ({ islandId, goodsId, memo }) =>
    newRow({
      async read(size) {
        const own = { islandId, type: ORDER_FLOW_TYPE.OWN, deliverState: DELIVER_STATE_TYPE.all }
        const { list } = await listOrderFlow({ ...own, size })
        return list.map(({ orderNo, goods, memo }) => ({ id: orderNo, goodsId: goods.id, memo }))
      },
      shown: { goodsId, memo },
    }),
)
export const exportIslandOrders = (fields: InIsland) =>
  apiRequest.post<{ excelUrl: string }>('/island/mall/island/order/export', fields)
export const deliverOrder = (fields: InIsland & { orderNo: string }) =>
  apiRequest.post<{ order: Order }>('/island/mall/order/delivery', fields)
