import type { PopupOpeners } from '@/core/openers'
import { openPopup } from '@/core/popup'

/** The popups with which a user signs in and proves a mobile number. */
export const signInOpeners = {
  login: () => openPopup(() => import('./PopupLogin.vue'), {}, { rejectOnDismiss: true, owner: 'nobody' }),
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
