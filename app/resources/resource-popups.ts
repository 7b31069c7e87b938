import type { PopupOpeners } from '@/core/popups/openers'
import { openPopup } from '@/core/popups/popup'

/** The popups of this subject that others open. */
export const resourceOpeners = {
  popupUploading: () => openPopup(() => import('./image-upload/ZuPopupUploading.vue')),
} satisfies Partial<PopupOpeners>
