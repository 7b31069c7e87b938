/** Moving points: the same for the client and for its pages, which have a client of the service each. */
import { BILL_DIRECTION, BIZ_TYPE } from './constants'
import type { Fields } from './requests/http'
import { once, type Trace } from './requests/outcome'
import type { Replies } from './requests/replies'
import { sessionUid } from './storage'
import type { Id, PointsBill } from './types'

export interface Person {
  uid?: number
  nickname?: string
}
/** What a bill says of each kind of entry. */
export interface BillDetails {
  invite?: { invitee?: Person }
  transfer?: {
    from?: Person
    to?: Person
    fee?: { fee?: number | string; pointsName?: string; ratio?: number | string }
  }
  changeBalance?: { manager?: Person }
  name?: string
}
export function billDetails({ desc }: PointsBill): BillDetails {
  try {
    const details: unknown = JSON.parse(desc || '{}')
    return typeof details === 'object' && details !== null ? details : {}
  } catch {
    return {}
  }
}

/** What the service keeps of a transfer: a share of the amount in percent, at least 1. It only informs. */
export const transferFee = (amount: number | string, percent: number): number =>
  Math.max(1, Math.floor((Number(amount) * percent) / 100) || 1)

type Post = <T>(path: string, fields: Fields) => Promise<T>

export function pointsCalls(post: Post) {
  /** The bill that a call leaves in an account: who gave how much to whom. */
  function newBill(
    account: { islandId: Id; memberUid: Id; bizType: number },
    shown: { points: Id; manager?: Id; to?: Id },
  ): Trace<{ points: number; manager?: number; to?: number }, undefined> {
    const payment = { ...shown, points: Number(shown.points) }
    return {
      async read(size) {
        const { list } = await post<Replies['/kivo/points/account/bill/flow']>(
          '/kivo/points/account/bill/flow',
          { ...account, type: 2, context: '', size },
        )
        return list.map((bill) => {
          const { transfer, changeBalance } = billDetails(bill)
          const points = Number(bill.amount) - Number(transfer?.fee?.fee ?? 0)
          const signed = bill.direction === BILL_DIRECTION.OUT ? -points : points
          return { ...bill, points: signed, manager: changeBalance?.manager?.uid, to: transfer?.to?.uid }
        })
      },
      shown: payment,
      alike: [account, payment],
    }
  }

  return {
    /** A manager's grant or, with a leading "-", deduction. */
    changeMemberPoints: once(
      (fields: { islandId: Id; points: string; memberUid: Id }) =>
        post('/kivo/points/member/change-points', fields),
      ({ points, ...member }) =>
        newBill({ ...member, bizType: BIZ_TYPE.CHANGE }, { points, manager: sessionUid() }),
    ),
    transferMemberPoints: once(
      (fields: { islandId: Id; points: string; toUid: Id }) =>
        post('/kivo/points/member/transfer-points', fields),
      ({ islandId, points, toUid }) =>
        newBill(
          { islandId, memberUid: sessionUid(), bizType: BIZ_TYPE.TRANSFER },
          { points: -Number(points), to: toUid },
        ),
    ),
  }
}
