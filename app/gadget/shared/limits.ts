import { toast } from '../runtime/feedback'

export const GROUP_LIMIT = '特定身份组参与'
export const LEVEL_LIMIT = '最低参与等级'

/** Which of the two limits on joiners is set. */
export const joinerLimit = (groups: { open: boolean }, lowestLevel: number): string | undefined =>
  groups.open ? GROUP_LIMIT : lowestLevel ? LEVEL_LIMIT : undefined

/** The limits of a form exclude each other: whether one can be set while `on` is. */
export const isLimitFree = (limit: string, on?: string): boolean => !on || on === limit

/** The same for somebody who wants to set it, who reads what has to go first. */
export function checkLimitFree(limit: string, on?: string): boolean {
  const isFree = isLimitFree(limit, on)
  if (!isFree) toast(`关闭「${on}」后才能开启`)
  return isFree
}
