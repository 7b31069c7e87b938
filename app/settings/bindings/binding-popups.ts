import type { PopupOpeners } from '@/core/popups/openers'
import { openPopup } from '@/core/popups/popup'

/** The popups about bound accounts that others open. */
export const bindingOpeners = {
  popupNftLinkResult: (options) => openPopup(() => import('./NftLinkResult.vue'), options),
} satisfies Partial<PopupOpeners>
