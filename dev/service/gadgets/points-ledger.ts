/*
 * Keeps each island's points: its settings, the pool of points not yet handed out, and the history
 * of movements. Balances themselves stand in the member records, so a movement changes the member,
 * the pool and the history together. Ledgers are kept per world and handed out as live objects,
 * which callers change in place.
 */
import type { PointsConfig } from '../../../app/core/types'
import { CHANNEL, STATUS } from '../codes'
import { refuse, type Call } from '../http'
import type { Island, Member } from '../types'
import { perWorld } from '../world'

const OPEN_ISLAND = 1001
/** What points are moved for. */
export const BIZ = { sign: 60, invite: 61, transfer: 62, change: 63, lottery: 66, goods: 80 }
const RECEIVED = 1
const GIVEN = 2

interface Entry {
  uid: number
  bizType: number
  direction: number
  /**
   * Never negative for entries that movePoints writes; the direction tells which way the points
   * went.
   */
  amount: number
  desc: object
  time: number
}

/** An island's currency. What its members hold stands in their records, the rest waits in the pool. */
export interface PointsLedger {
  /** Missing where the system was never opened. */
  config?: PointsConfig
  remainingPoint: number
  /** Newest first. */
  entries: Entry[]
}

export const newConfig = (island: Island, pointName: string): PointsConfig => ({
  islandId: island.id,
  pointName,
  open: 1,
  botInIsland: true,
  cmdChannelId: island.channels.find(({ type }) => type === CHANNEL.text)?.id ?? '',
  tfFeePercent: 10,
  siKeyword: '签到',
  siPoint: 1,
  siFirstPoint: 2,
  siKeepDays: 7,
  siKeepPoint: 10,
  ivPoint: 5,
  ivMultiUsers: 10,
  ivMultiPoint: 20,
  queryKeyword: '查询',
  attr: {
    enabledSignIn: true,
    enabledSignInKeep: true,
    enabledInvite: true,
    enabledInviteMulti: false,
    enabledQueryPoints: true,
    enabledTransfer: 1,
    enabledPublicView: 1,
  },
})

const DAY = 86_400_000
const ledgers = perWorld((world) => {
  const island = world.islands.get(OPEN_ISLAND)
  // Three sign-ins for each member, one, two and three days back and a minute apart between
  // members. They are history only: neither balances nor the pool are changed for them.
  const entries = [...(island?.members.keys() ?? [])].flatMap((uid, place): Entry[] =>
    Array.from({ length: 3 }, (_, day) => ({
      uid,
      bizType: BIZ.sign,
      direction: RECEIVED,
      amount: 1 + (place % 3),
      desc: {},
      time: Date.now() - (day + 1) * DAY - place * 60_000,
    })),
  )
  // The entries were built member by member, so they must be sorted to stand newest first.
  entries.sort((one, other) => other.time - one.time)
  const seeded: PointsLedger = {
    config: island && newConfig(island, '云币'),
    remainingPoint: 20_000,
    entries,
  }
  return new Map([[OPEN_ISLAND, seeded]])
})

export function ledgerOf({ world }: Pick<Call, 'world'>, { id }: Island): PointsLedger {
  const ledger = ledgers(world).get(id) ?? { remainingPoint: 0, entries: [] }
  // Without this, an island's first ledger would be forgotten, and settings made on it would be
  // lost.
  ledgers(world).set(id, ledger)
  return ledger
}

export const nameOf = ({ config }: PointsLedger) => config?.pointName ?? '积分'

/** The one way in which points move: from the island's pool to a member or, with a negative change, back. */
export function movePoints(
  ledger: PointsLedger,
  member: Member,
  change: number,
  { bizType, desc = {} }: { bizType: number; desc?: object },
) {
  // Both checks come before either balance changes, so a refused movement leaves no trace.
  if (member.points + change < 0) refuse(STATUS.refused, `${nameOf(ledger)}不足`)
  if (ledger.remainingPoint < change) refuse(STATUS.refused, `待发放${nameOf(ledger)}不足`)
  member.points += change
  // The pool changes by exactly what the member's balance does, the other way round. A change of
  // 50 takes a member from 10 to 60 and a pool from 20,000 to 19,950, so their sum stays the same.
  ledger.remainingPoint -= change
  const direction = change > 0 ? RECEIVED : GIVEN
  ledger.entries.unshift({
    uid: member.uid,
    bizType,
    direction,
    amount: Math.abs(change),
    desc,
    time: Date.now(),
  })
}
