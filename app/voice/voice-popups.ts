import type { PopupOpeners } from '@/core/openers'
import { openPopup } from '@/core/popup'

/** The popups of this subject that others open. */
export const voiceOpeners = {
  popupInputPassword: (options) => openPopup(() => import('./ZuDialogInputPassword.vue'), options),
} satisfies Partial<PopupOpeners>
