import { BIZ_TYPE } from '@/core/constants'
import { billDetails, type BillDetails, type Person } from '@/core/points'
import type { PointsBill } from '@/core/types'
import { DIRECTION_TYPE } from '../api'

/** A word of a sentence, or somebody whose card it opens. */
export type BillPart = string | Person

function transferParts({ transfer = {} }: BillDetails, direction?: number): BillPart[] {
  const { from = {}, to = {}, fee } = transfer
  if (direction === DIRECTION_TYPE.PUSH) return ['收到', from, '转账']
  if (direction !== DIRECTION_TYPE.POP) return []
  const hasFee = Number(fee?.fee) > 0
  return [
    '给',
    to,
    '转账',
    ...(hasFee ? [`（手续费${fee?.fee}${fee?.pointsName ?? ''} ${fee?.ratio}%）`] : []),
  ]
}

/** Says what moved the points. */
export function billParts(bill: PointsBill): BillPart[] {
  const details = billDetails(bill)
  switch (bill.bizType) {
    case BIZ_TYPE.SIGN:
      return ['签到']
    case BIZ_TYPE.INVITE:
      return ['邀请', details.invite?.invitee ?? {}, '加入']
    case BIZ_TYPE.TRANSFER:
      return transferParts(details, bill.direction)
    case BIZ_TYPE.CHANGE:
      return ['管理员', details.changeBalance?.manager ?? {}, '调整']
    case BIZ_TYPE.BUY_GOODS:
      return [`购买 ${details.name ?? ''}`]
    case BIZ_TYPE.LOTTERY:
      return ['积分抽奖']
    default:
      return [typeof bill.desc === 'string' ? bill.desc : '该消息暂不支持']
  }
}
