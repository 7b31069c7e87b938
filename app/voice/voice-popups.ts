import type { PopupOpeners } from '@/core/popups/openers'
import { openPopup } from '@/core/popups/popup'

/** The popups of this subject that others open. */
export const voiceOpeners = {
  popupInputPassword: (options) => openPopup(() => import('./ZuDialogInputPassword.vue'), options),
} satisfies Partial<PopupOpeners>
