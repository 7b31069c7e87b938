import type { PopupOpeners } from '@/core/openers'
import { openPopup } from '@/core/popup'

/** The popups of this subject that others open. */
export const profileOpeners = {
  botInvitation: (options) => openPopup(() => import('./BotInviteJoin.vue'), options),
} satisfies Partial<PopupOpeners>
