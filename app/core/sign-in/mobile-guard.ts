import { openers } from '../popups/openers'
import { store } from '../store'

/**
 * Every action that publishes something calls this first. A signed-in user without a mobile number gets the binding
 * dialog, and the action stops: the result is then the dialog's promise. Otherwise there is no result.
 */
export function showBindingMobile(): Promise<unknown> | undefined {
  const { uid, mobile } = store.state.user.user
  if (!uid || mobile) return undefined
  const bound = openers
    .manageMobileBinding({ typeName: 'bind' })
    .then(() => store.dispatch('UPDATE_USER_INFO_BY_TOKEN', { login: false }))
  // Callers that only ask whether to stop don't hear of a dialog that was closed without binding.
  bound.catch(() => {})
  return bound
}

/** What every component has as `$storeUtils`. */
export const storeUtils = { showBindingMobile }
