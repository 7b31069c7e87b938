import type { PopupOpeners } from '@/core/openers'
import { openPopup } from '@/core/popup'
import { showUserInfo } from './user-card/show'

/** The popups of this subject that others open. */
export const profileOpeners = {
  botInvitation: (options) => openPopup(() => import('./BotInviteJoin.vue'), options),
  showUserInfo,
} satisfies Partial<PopupOpeners>
