import { DELIVER_STATE_TYPE } from '../../runtime/mall-constants'

/** The orders' tabs; their values are what the service filters by. */
export const ORDER_TABS = [
  { value: DELIVER_STATE_TYPE.all as number, label: '全部' },
  { value: DELIVER_STATE_TYPE.wait as number, label: '待发货' },
  { value: DELIVER_STATE_TYPE.shipped as number, label: '已发货' },
]
export const ORDERS_PAGE_SIZE = 10
