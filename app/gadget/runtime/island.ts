/** For views whose address names an island. */
import { computed } from 'vue'
import { useRouter } from 'vue-router'
import type { Id } from '@/core/types'
import { authPermission } from './permission'
import { GET_COMMON_ISLAND_INFO, user } from './store'
import { useViewLoad, useViewQuery, type ViewQuery } from './view'
import { viewerIn } from './viewer'

/** The way to another view of the same island: `go('Transfer', { toUid })`. */
export function useGo() {
  const router = useRouter()
  const query = useViewQuery()
  const islandId = computed(() => query.value.islandId ?? '')
  const go = (name: string, more: Record<string, Id | undefined> = {}) =>
    void router.push({ name, query: { islandId: islandId.value, ...more } })
  return { query, islandId, go }
}

/**
 * The view's island: its record and what the user may do there, loaded anew at each showing. Until they are known there
 * is no `island`, and nobody may do anything.
 */
export function useIsland() {
  const { data, state, reload } = useViewLoad(({ islandId }: ViewQuery) =>
    GET_COMMON_ISLAND_INFO({ islandId, refresh: true }),
  )
  return {
    ...useGo(),
    info: data,
    state,
    reload,
    island: computed(() => data.value?.island),
    viewer: computed(() => viewerIn(data.value)),
    isMember: computed(() => data.value?.isMember),
    isOwner: computed(() => Boolean(user.user.uid) && data.value?.island.uid === user.user.uid),
    /** Whether the user holds a right there, such as `may(MANAGE_POINTS)`. */
    may: (right: number) => authPermission.checkFun(data.value?.permission, right),
  }
}
