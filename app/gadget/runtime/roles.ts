import { computed } from 'vue'
import type { Role } from '@/core/types'
import { listIslandRoles, type IslandInfo } from './api/islands'
import { GET_COMMON_ISLAND_INFO, user } from './store'
import { useViewLoad } from './view'

/**
 * The roles that the user may hand out in an island: those below their own highest one, or all for its owner. A bot's
 * role is nobody else's.
 */
export function grantableRoles(info: IslandInfo | null, roles: Role[]): Role[] {
  const { uid } = user.user
  if (!uid || !info?.member) return []
  const { userMaxLevel = 0 } = info.member
  const isOwner = info.island.uid === uid
  return roles.filter(({ bot, level = 0 }) => !bot && (isOwner || level < userMaxLevel))
}

/** For views that choose a role: all roles of the view's island, and those that the user may hand out. */
export function useRoles() {
  const { query, data, state, reload } = useViewLoad(async ({ islandId = '' }) => {
    const [info, { list }] = await Promise.all([
      GET_COMMON_ISLAND_INFO({ islandId, refresh: true }),
      listIslandRoles({ islandId }),
    ])
    return { info, list }
  })
  return {
    query,
    roles: computed(() => data.value?.list),
    // The user's own record can come later than the roles.
    grantable: computed(() => data.value && grantableRoles(data.value.info, data.value.list)),
    state,
    reload,
  }
}
