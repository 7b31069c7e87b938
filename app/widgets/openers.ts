import type { ModalOutcome, PopupOpeners } from '@/core/openers'
import { openPopup } from '@/core/popup'

/** The popups of this floor; each loads its component when it is first opened. The shell registers them. */
export const widgetOpeners = {
  toast: async (options) => (await import('./feedback/toast')).showToast(options),
  loadingMark: (props) => openPopup(() => import('./feedback/LoadingMark.vue'), props),
  startPage: (props) => openPopup(() => import('./feedback/StartPage.vue'), props),
  modal: (options) => openPopup<ModalOutcome>(() => import('./dialog/PopupModal.vue'), { ...options }),

  login: () => openPopup(() => import('./sign-in/PopupLogin.vue'), {}, { rejectOnDismiss: true }),
  manageMobileBinding: ({ needValidate, ...options }) =>
    openPopup<unknown>(
      () =>
        needValidate
          ? import('./sign-in/ZuManageMobileValidate.vue')
          : import('./sign-in/ZuManageMobileBinding.vue'),
      options,
      { rejectOnDismiss: true },
    ),
  popupVerificationRobot: () => openPopup(() => import('./sign-in/PopupVerificationRobot.vue')),
} satisfies Partial<PopupOpeners>
