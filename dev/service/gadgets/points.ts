import { PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { islandFor, islandOf, memberOf } from '../lookup'
import { facesIn } from '../records'
import type { Island, Member } from '../types'
import { perWorld } from '../world'

const OPEN_ISLAND = 1001
const FEE_PERCENT = 5

/** An island's currency. What its members hold stands in their records, the rest waits in the pool. */
interface PointsLedger {
  open: 0 | 1
  pointName: string
  tfFeePercent: number
  remainingPoint: number
}

const ledgers = perWorld(() => new Map<number, PointsLedger>())

export function ledgerOf({ world }: Pick<Call, 'world'>, { id }: Island): PointsLedger {
  const all = ledgers(world)
  if (!all.has(id)) {
    const open = id === OPEN_ISLAND ? 1 : 0
    all.set(id, { open, pointName: '云币', tfFeePercent: FEE_PERCENT, remainingPoint: 20_000 })
  }
  return all.get(id)!
}

function amountIn({ fields }: Pick<Call, 'fields'>): number {
  const amount = Number(fields.points)
  return Number.isSafeInteger(amount) && amount !== 0 ? amount : refuse(STATUS.refused, '请输入正确的数字')
}

/** Takes points from a member; nobody owes any. */
function take(member: Member, amount: number, pointName: string) {
  if (member.points < amount) refuse(STATUS.refused, `${pointName}不足`)
  member.points -= amount
}

export const points: Endpoints = {
  '/kivo/points/base-info': {
    open(call) {
      const island = islandOf(call)
      const { remainingPoint, ...config } = ledgerOf(call, island)
      const distributedPoint = [...island.members.values()].reduce((sum, member) => sum + member.points, 0)
      const totalPoint = distributedPoint + remainingPoint
      return {
        pointsConfig: {
          islandId: island.id,
          ...config,
          attr: { enabledTransfer: config.open, enabledPublicView: 1 },
        },
        pointsInfo: {
          totalPoint,
          remainingPoint,
          distributedPoint,
          distributedRatio: `${((distributedPoint / totalPoint) * 100).toFixed(2)}%`,
        },
      }
    },
  },
  '/kivo/points/account/info'(call) {
    const island = islandOf(call)
    const member = memberOf(island, Number(call.fields.memberUid))
    const { avatarUrl: avatar, nickName: nickname, color } = facesIn(call.world, island, member.uid)
    return { avatar, nickname, color, balance: member.points }
  },
  '/kivo/points/member/change-points'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_POINTS)
    const ledger = ledgerOf(call, island)
    const member = memberOf(island, Number(call.fields.memberUid))
    const amount = amountIn(call)
    if (amount > ledger.remainingPoint) refuse(STATUS.refused, `待发放${ledger.pointName}不足`)
    take(member, -amount, ledger.pointName)
    ledger.remainingPoint -= amount
  },
  '/kivo/points/member/transfer-points'(call) {
    const island = islandOf(call)
    const ledger = ledgerOf(call, island)
    const from = memberOf(island, call.user.uid)
    const to = memberOf(island, Number(call.fields.toUid))
    const amount = amountIn(call)
    if (amount < 0 || from === to) refuse(STATUS.refused, '请输入正确的数字')
    const fee = Math.max(1, Math.floor((amount * ledger.tfFeePercent) / 100))
    take(from, amount + fee, ledger.pointName)
    to.points += amount
    ledger.remainingPoint += fee
  },
}
