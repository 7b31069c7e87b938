import type { PopupOpeners } from '@/core/popups/openers'
import { openPopup } from '@/core/popups/popup'

/** The popups that show a file before it is sent. */
export const uploadOpeners = {
  uploadFileConfirm: (options) => openPopup(() => import('./PopupUploadConfirm.vue'), options),
  uploadMediaConfirm: (options) => openPopup(() => import('./PopupMediaConfirm.vue'), options),
} satisfies Partial<PopupOpeners>
