import { computed, nextTick } from 'vue'
import { editIslandRole, listIslandRoles, updateIslandPermission } from '@/core/api'
import { useEdits } from '@/core/requests/edits'
import { AUTH_PERMISSION_MAP } from '@/core/permission'
import { useRequest } from '@/core/requests'
import { store } from '@/core/store'
import type { Role } from '@/core/types'
import { showModal } from '@/core/utils/feedback'
import { useRightEdits } from '../right-edits'
import { MAX_ROLE_TITLE, roleTitleLength } from './role'

/** Nothing was saved, so the page stays. */
class NotSaved extends Error {}

/**
 * What the user edits: the stored role, or without one the rights of all members. `update` takes the renewed roles,
 * `refuseTitle` tells what is wrong with the role's name.
 */
export function useRoleEdits(
  stored: () => Role | undefined,
  update: (list: Role[]) => void,
  refuseTitle: (problem: string) => unknown,
) {
  const { island: state } = store.state
  const islandId = state.island.id ?? 0

  const role = useEdits(() => {
    const { title = '', color, fancyColor, description } = stored() ?? {}
    return { title, color, fancyColor, description }
  })
  const rights = useRightEdits(() => ({ allow: (stored() ?? state.island).permission }))
  const permission = computed({
    get: () => rights.rights.value.allow.toLowerCase(),
    set: (allow) => (rights.rights.value = { allow }),
  })
  const hasChange = computed(() => role.hasChange.value || rights.hasChange.value)
  const titleLength = computed(() => roleTitleLength(role.edited.title))

  async function saveRole({ id: groupId }: Role) {
    const problem = !role.edited.title.trim()
      ? '身份组名称不能为空'
      : titleLength.value > MAX_ROLE_TITLE && '身份组名称长度不能大于32个字符或16个汉字'
    if (problem) {
      await refuseTitle(problem)
      throw new NotSaved(problem)
    }
    if (rights.hasChange.value) {
      // All rights are one value for the service: others' changes have to be in it.
      update((await listIslandRoles({ islandId })).list)
      await nextTick()
    }
    const sent = { basics: role.changes.value, rights: rights.changes.value }
    const value = rights.hasChange.value ? { permission: permission.value } : {}
    const { list } = await editIslandRole({ islandId, groupId, ...sent.basics, ...value })
    role.accept(sent.basics)
    rights.accept(sent.rights)
    update(list)
  }

  async function saveAllMembers() {
    const changed = Object.values(AUTH_PERMISSION_MAP)
      .filter(({ strKey }) => strKey in rights.changes.value)
      .sort((one, other) => one.key - other.key)
    const { confirm } = await showModal({
      title: '权限修改提示',
      content: `检测到你正在设置【全体成员的默认权限】，请谨慎调整！\n\n${changed.map(({ title }) => `· ${title}`).join('\n')}`,
    })
    if (!confirm) throw new NotSaved('not confirmed')
    const { value: sent } = rights.changes
    await updateIslandPermission({ islandId, permission: permission.value })
    rights.accept(sent)
  }

  const { isBusy: isSaving, inTurn } = useRequest()
  /** Rejects when nothing was saved. */
  async function save(): Promise<void> {
    const isSaved = await inTurn(async () => {
      const record = stored()
      if (hasChange.value) await (record ? saveRole(record) : saveAllMembers())
    })
    if (!isSaved) throw new NotSaved('refused')
  }

  function reset() {
    role.reset()
    rights.reset()
  }
  return { role, permission, hasChange, titleLength, isSaving, save, reset }
}
