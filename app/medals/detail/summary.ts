import type { UserBrief } from '@/core/types'
import { getAuditNickName } from '@/core/utils/audit'

const NAMED = 3

/** The first candidates by name, and how many there are when these may not be all. */
export function candidateSummary(list: UserBrief[], total: number, myUid: number): string {
  const names = list
    .slice(0, NAMED)
    .map((member) => getAuditNickName(member, myUid))
    .filter(Boolean)
  return names.join('、') + (names.length === NAMED ? `等${total}人` : '')
}
