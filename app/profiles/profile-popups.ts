import type { PopupOpeners } from '@/core/popups/openers'
import { openPopup } from '@/core/popups/popup'
import { showUserInfo } from './user-card/show'

/** The popups of this subject that others open. */
export const profileOpeners = {
  botInvitation: (options) => openPopup(() => import('./BotInviteJoin.vue'), options),
  showUserInfo,
} satisfies Partial<PopupOpeners>
