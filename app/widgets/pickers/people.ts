import { computed, shallowRef, watch } from 'vue'
import { listIslandRoles, queryIslandMembers } from '@/core/api'
import { authPermission } from '@/core/permission'
import { latest } from '@/core/requests'
import { store } from '@/core/store'
import type { IslandMember, Role } from '@/core/types'
import { getAuditNickName } from '@/core/utils/audit'

const PAGE_SIZE = 5

/** The members and roles of an island that a text may mention, for a picker with what was typed so far. */
export function usePeople(picker: () => { islandId: number | string; q: string }) {
  const uid = computed(() => store.state.user.user.uid)
  const nameOf = (member: IslandMember) => getAuditNickName(member, uid.value)

  const found = shallowRef<{ query: string; list: IslandMember[] }>({ query: '', list: [] })
  /** Until the answer for a longer query comes, what it rules out must not be picked. */
  const members = computed(() => {
    const { query, list } = found.value
    const { q } = picker()
    return query === q
      ? list
      : list.filter((member) => nameOf(member).toLowerCase().includes(q.toLowerCase()))
  })
  const search = latest()
  /** Gives whether this search was the newest one; one that has failed leaves the members as they are. */
  async function findMembers(): Promise<boolean> {
    const { islandId, q: query } = picker()
    const fields = { islandId, query, size: PAGE_SIZE, context: '', roleId: 0 }
    const reply = await search.run(() => queryIslandMembers(fields).catch(() => undefined))
    if (reply?.value) found.value = { query, list: reply.value.list }
    return reply !== undefined
  }

  const roles = shallowRef<Role[]>([])
  const roleRequest = latest()
  watch(
    [() => picker().islandId, uid],
    async ([islandId]) => {
      roles.value = []
      if (!uid.value || !islandId) return roleRequest.cancel()
      const reply = await roleRequest.run(() => listIslandRoles({ islandId })).catch(() => undefined)
      if (reply) roles.value = reply.value.list
    },
    { immediate: true },
  )
  const mayMentionGroups = computed(() => authPermission.MENTION(store.state.island.channel.permission))

  return { uid, nameOf, members, findMembers, cancelSearch: search.cancel, roles, mayMentionGroups }
}
