import { bus } from '@/core/bus'
import { STORAGE_TOKEN } from '@/core/constants'
import type { PopupOpeners } from '@/core/popups/openers'
import { openPopup, PopupDismissed } from '@/core/popups/popup'
import { sessionValues } from '@/core/storage'
import { store } from '@/core/store'
import { toast } from '@/core/utils/feedback'

/** Waits for the service to say whose the stored session is; where it refuses it, signing out opens the popup. */
function awaitSession() {
  toast('正在登录，请稍候')
  let close!: () => void
  let isOpen = true
  const signedIn = new Promise<void>((resolve, reject) => {
    const end = (settle: () => void) => () => {
      isOpen = false
      bus.$off('LOGIN_SUCCESS', done)
      settle()
    }
    const done = end(resolve)
    close = end(() => reject(new PopupDismissed()))
    bus.$on('LOGIN_SUCCESS', done)
  })
  return Object.assign(signedIn, { close, isOpen: () => isOpen })
}

/** The popups with which a user signs in and proves a mobile number. */
export const signInOpeners = {
  login: () =>
    sessionValues().getItem(STORAGE_TOKEN) && !store.state.user.user.uid
      ? awaitSession()
      : openPopup(() => import('./PopupLogin.vue'), {}, { rejectOnDismiss: true, owner: 'nobody' }),
  manageMobileBinding: (options) =>
    options.needValidate
      ? openPopup(
          () => import('./ZuManageMobileValidate.vue'),
          { validateInfo: options.validateInfo },
          { rejectOnDismiss: true },
        )
      : openPopup(
          () => import('./ZuManageMobileBinding.vue'),
          {
            typeName: options.typeName,
            registerCode: options.registerCode,
            validateInfo: options.validateInfo,
          },
          { rejectOnDismiss: true },
        ),
  popupVerificationRobot: () => openPopup(() => import('./PopupVerificationRobot.vue')),
} satisfies Partial<PopupOpeners>
