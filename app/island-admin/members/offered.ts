import type { Role } from '@/core/types'
import { isForSubscribers } from '../roles/role'

/** The roles that somebody whose highest role has this level may give to members. */
export const rolesOffered = (roles: Role[], maxLevel: number) =>
  roles.filter((role) => !role.bot && !isForSubscribers(role) && (role.level ?? 0) < maxLevel)
