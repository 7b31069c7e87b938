import { computed } from 'vue'
import { useEdits } from '@/core/requests/edits'
import { AUTH_PERMISSION_OPERATE_TYPE, authPermission, PERMISSION, type Overwrite } from '@/core/permission'

const { ALLOW, DEFAULT, DENY } = AUTH_PERMISSION_OPERATE_TYPE
const { addPerm, checkFun, removePerm } = authPermission
const RIGHTS = Object.entries(PERMISSION)

type States = Record<string, string>

/** What holds for a right: an `AUTH_PERMISSION_OPERATE_TYPE`. */
export function stateOf({ allow, deny }: Overwrite, bit: number): string {
  if (checkFun(deny, bit, true)) return DENY
  return checkFun(allow, bit, true) ? ALLOW : DEFAULT
}

const statesOf = (rights: Overwrite): States =>
  Object.fromEntries(RIGHTS.map(([name, bit]) => [name, stateOf(rights, bit)]))

/** The stored rights with these states; the texts of those that don't differ stay as they are. */
export const withStates = (stored: Overwrite, states: Partial<States>): Required<Overwrite> =>
  RIGHTS.reduce(
    ({ allow, deny }, [name, bit]) => {
      const state = states[name] ?? stateOf(stored, bit)
      return {
        allow: (state === ALLOW ? addPerm : removePerm)(allow, bit, true),
        deny: (state === DENY ? addPerm : removePerm)(deny, bit, true),
      }
    },
    { allow: stored.allow || '0', deny: stored.deny || '0' },
  )

/**
 * Edits of rights one by one: what others change meanwhile follows, and a save takes none of it back. `rights` is
 * what the user sees and what is sent.
 */
export function useRightEdits(stored: () => Overwrite) {
  const { edited, changes, ...edits } = useEdits(() => statesOf(stored()))
  const rights = computed({
    get: () => withStates(stored(), edited),
    set: (next: Overwrite) => void Object.assign(edited, statesOf(next)),
  })
  return { rights, changes, ...edits }
}
