import { createRechargeOrder, type queryRechargeOrder } from '@/core/api'

/** An order that waits for its payment. */
export interface Order {
  orderNo: string
  codeUrl: string
  /** How long the code can be paid with, in seconds. */
  expireTime: number
  /** Hundredths of a bell. */
  bell: number
}

export type PaidOrder = Awaited<ReturnType<typeof queryRechargeOrder>>['order']

/** Orders bells, in hundredths. */
export async function orderBells(bell: number): Promise<Order> {
  const { payParam, code } = await createRechargeOrder({ bell })
  return { orderNo: payParam.orderNo, codeUrl: code.codeUrl, expireTime: code.expireTime, bell }
}
