import type { ShareRatio } from '@/core/api'
import type { Role } from '@/core/types'

export const SHARE_RATIO_TYPE = { ISLAND: 1, ROLE: 2 } as const

/** A ratio while it is edited; the island's part may be an empty field. */
export type EditedRatio = Omit<ShareRatio, 'islandRatio'> & { islandRatio: number | string }

/** A role's own split, which starts as the island's. */
export const ratioOfRole = (role: Pick<Role, 'id' | 'title'>, base: EditedRatio): EditedRatio => ({
  islandId: base.islandId,
  type: SHARE_RATIO_TYPE.ROLE,
  relatedId: role.id,
  roleTitle: role.title,
  islandRatio: base.islandRatio,
  platRatio: base.platRatio,
  userRatio: 100 - Number(base.islandRatio) - base.platRatio,
})

/** What is sent: the roles in their order and the island's own last; nothing while a field is empty or too large. */
export function toSave(roles: EditedRatio[], base: EditedRatio): ShareRatio[] | undefined {
  const all = [...roles, base].map((ratio) => {
    const islandRatio = ratio.islandRatio === '' ? Number.NaN : Number(ratio.islandRatio)
    return { ...ratio, islandRatio, userRatio: 100 - islandRatio - ratio.platRatio }
  })
  return all.every(({ islandRatio, userRatio }) => islandRatio >= 0 && userRatio >= 0) ? all : undefined
}

/**
 * What is sent where others may have changed ratios since they were read: those that the user left alone as they are
 * now. A new one takes the place of one that its role has by now, as after a lost answer.
 */
export const withNewest = (own: ShareRatio[], before: ShareRatio[], now: ShareRatio[]): ShareRatio[] =>
  own.flatMap((ratio) => {
    const isOwn = !before.some(({ id, islandRatio }) => id === ratio.id && islandRatio === ratio.islandRatio)
    if (!isOwn) return now.filter(({ id }) => id === ratio.id)
    const stored = now.find(({ type, relatedId }) => type === ratio.type && relatedId === ratio.relatedId)
    return { ...ratio, id: ratio.id ?? stored?.id }
  })
