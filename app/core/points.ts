/** Moving points: the same for the client and for its pages, which have a client of the service each. */
import { BILL_DIRECTION, BIZ_TYPE } from './constants'
import type { Fields } from './requests/http'
import { newAmong, payOnce } from './requests/outcome'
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
  /** Finds the newest bill of a kind, if this user's own call has left it. */
  const newBill = (
    account: { islandId: Id; memberUid: Id; bizType: number },
    isOwn: (bill: PointsBill, details: BillDetails) => boolean,
  ) =>
    newAmong(async () => {
      const fields = { ...account, type: 2, context: '', size: 20 }
      const { list } = await post<Replies['/kivo/points/account/bill/flow']>(
        '/kivo/points/account/bill/flow',
        fields,
      )
      return list.filter((bill) => isOwn(bill, billDetails(bill)))
    })

  return {
    /** A manager's grant or, with a leading "-", deduction. */
    changeMemberPoints: payOnce(
      (fields: { islandId: Id; points: string; memberUid: Id }) =>
        post('/kivo/points/member/change-points', fields),
      ({ points, ...member }) =>
        newBill({ ...member, bizType: BIZ_TYPE.CHANGE }, ({ amount, direction }, { changeBalance }) => {
          const signed = direction === BILL_DIRECTION.OUT ? -amount : Number(amount)
          return signed === Number(points) && Number(changeBalance?.manager?.uid) === sessionUid()
        }),
    ),
    transferMemberPoints: payOnce(
      (fields: { islandId: Id; points: string; toUid: Id }) =>
        post('/kivo/points/member/transfer-points', fields),
      ({ islandId, toUid }) =>
        newBill(
          { islandId, memberUid: sessionUid(), bizType: BIZ_TYPE.TRANSFER },
          ({ direction }, { transfer }) =>
            direction === BILL_DIRECTION.OUT && Number(transfer?.to?.uid) === Number(toUid),
        ),
    ),
  }
}
