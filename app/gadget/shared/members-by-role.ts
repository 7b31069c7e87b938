import { computed, ref } from 'vue'
import { useCursorList } from '@/core/requests'
import { listIdentityMembers, listIdentityRoles } from '../runtime/api'
import { onShown, useViewLoad, type ViewQuery } from '../runtime/view'

const PAGE_SIZE = 20

/** An island's members, with a tab for each identity group and a search; `islandOf` reads the view's address. */
export function useMembersByRole(islandOf: (query: ViewQuery) => string | undefined) {
  const { query, data: roles } = useViewLoad((address) =>
    listIdentityRoles({ islandId: islandOf(address) ?? '' }),
  )
  const islandId = computed(() => islandOf(query.value) ?? '')
  const tabs = computed(() => [
    { value: 0, label: '所有成员' },
    ...(roles.value?.list ?? []).map(({ id, title, color }) => ({ value: id, label: title, color })),
  ])
  const roleId = ref(0)
  const word = ref('')
  const members = useCursorList((context = '') =>
    listIdentityMembers({
      islandId: islandId.value,
      roleId: roleId.value,
      query: word.value,
      context,
      size: PAGE_SIZE,
    }),
  )
  onShown((_, isOther) => void members.reload({ clear: isOther }))
  return {
    islandId,
    tabs,
    roleId,
    word,
    members,
    open(tab: number) {
      roleId.value = tab
      void members.reload({ clear: true })
    },
    search(text: string) {
      word.value = text
      void members.reload({ clear: true })
    },
  }
}
