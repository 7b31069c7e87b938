import type { Role } from '@/core/types'

/** The numbers of the island mall; other gadgets sell and grant by them as well. */
export const GOODS_TYPE = { idgroup: 1, custom: 2 } as const
/** Island points, or bells in hundredths. */
export const PAY_TYPE = { currency: 1, money: 2 } as const
export const VALIDITY_UNIT = { minute: 1, hours: 2, day: 3, weeks: 4, month: 5, year: 6 } as const
export const GOODS_LIST_SCENE = { goods: 'goods', manage: 'manage_goods' } as const
export const LAUNCH_STATE_TYPE = { all: 0, uped: 1, downed: -1, deleted: -2 } as const
export const DELIVER_STATE_TYPE = { all: 0, wait: 1, shipped: 2 } as const

/** These two are also looked up with the flag of their switch: `LAUNCH_TYPE[String(isTimed)]`. */
export const ENABLE_BUY_MEMO_TYPE = { CLOSE: 0, OPEN: 1, false: 0, true: 1 } as const
export const LAUNCH_TYPE = { NOW: 1, TIMEOUT: 2, false: 1, true: 2 } as const

declare module './bus' {
  interface PageEvents {
    /** The identity group that was chosen for goods. */
    BUS_CHANGE_IDGROUP: [group: Role]
    /** The ids of the roles that alone may buy goods, joined by commas; empty for everybody. */
    BUS_CHANGE_SPECROLE: [roleIds: string]
  }
}
export const BUS_CHANGE_IDGROUP = 'BUS_CHANGE_IDGROUP'
export const BUS_CHANGE_SPECROLE = 'BUS_CHANGE_SPECROLE'
