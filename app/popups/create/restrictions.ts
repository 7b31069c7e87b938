import { OVERWRITE_TYPE } from '@/core/constants'
import { authPermission, PERMISSION } from '@/core/permission'
import type { IslandMember, Role } from '@/core/types'

type Right = 'VIEW_CHANNEL' | 'PUBLISH_ARTICLES'

/** A right that only chosen roles and members have in a new channel. */
export interface Restriction {
  right: Right
  isOn: boolean
  members: IslandMember[]
  roles: Role[]
}

interface Allowed {
  allow: string
  relatedIds: { type: number; relatedId: string }[]
}

const add = (value: string, right: Right) => String(authPermission.addPerm(value, PERMISSION[right]))

/**
 * What a new channel refuses to everybody, and what it allows to whom: those with equal rights share an entry, members
 * before roles, each by id.
 */
export function permissionFields(restrictions: Restriction[]): { deny: string; permissionsJson?: string } {
  const counting = restrictions.filter(({ isOn }) => isOn)
  const deny = counting.reduce((value, { right }) => add(value, right), '0')
  if (!counting.length) return { deny }

  const entries: Allowed[] = []
  const collect = (type: number, idsOf: (restriction: Restriction) => number[]) => {
    const allowed = new Map<number, string>()
    for (const restriction of counting) {
      for (const id of idsOf(restriction)) allowed.set(id, add(allowed.get(id) ?? '0', restriction.right))
    }
    for (const [id, allow] of [...allowed].sort(([one], [other]) => one - other)) {
      let entry = entries.find((known) => known.allow === allow)
      if (!entry) entries.push((entry = { allow, relatedIds: [] }))
      entry.relatedIds.push({ type, relatedId: String(id) })
    }
  }
  collect(OVERWRITE_TYPE.MEMBER, ({ members }) => members.map(({ uid }) => uid))
  collect(OVERWRITE_TYPE.IDENTITY_GROUP, ({ roles }) => roles.map(({ id }) => id))
  return { deny, permissionsJson: JSON.stringify(entries) }
}
