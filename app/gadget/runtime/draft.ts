import { shallowRef, watch } from 'vue'
import type { Id } from '@/core/types'
import { ownUid } from './store'

const DRAFTS = 'gadget_drafts'
const readDrafts = () =>
  JSON.parse(sessionStorage.getItem(DRAFTS) ?? '{}') as Record<string, object | undefined>
const keep = (key: string, draft?: object) =>
  sessionStorage.setItem(DRAFTS, JSON.stringify({ ...readDrafts(), [key]: draft }))

/** Each page has drafts of its own, for each user and `place`, such as an island. */
const keyOf = (place: Id) => [location.pathname, ownUid(), place].join()

/**
 * For forms that make something new: one click leads away from them, and must not cost what was filled in. The fields
 * in `without` begin anew, as times do, which would have passed.
 */
export function useDraft<Form extends object>(...without: (keyof Form)[]) {
  const filled = shallowRef<{ key: string; form: Form }>()
  watch(
    filled,
    (now) => {
      const isKept = ([name]: [string, unknown]) => !without.includes(name as keyof Form)
      if (now) keep(now.key, Object.fromEntries(Object.entries(now.form).filter(isKept)))
    },
    { deep: true },
  )
  return {
    /** Fills a new form, which has to be reactive, with what was left there, and keeps it from now on. */
    resume(form: Form, place: Id) {
      const key = keyOf(place)
      Object.assign(form, readDrafts()[key])
      filled.value = { key, form }
    },
    /** The service has it. Whatever becomes of the form now is no draft. */
    drop(place: Id) {
      const key = keyOf(place)
      if (filled.value?.key === key) filled.value = undefined
      keep(key)
    },
  }
}
