import type { PopupOpeners } from '@/core/popups/openers'
import { openPopup } from '@/core/popups/popup'

/** The popups about an island's members that others open. */
export const memberOpeners = {
  popupUpdateNickname: (member) => openPopup(() => import('./ZuDialogUpdateNickname.vue'), member),
} satisfies Partial<PopupOpeners>
