import type { PopupOpeners } from '@/core/popups/openers'
import { openPopup } from '@/core/popups/popup'

/** The popups of island management that others open. */
export const adminOpeners = {
  openMemberRolePopup(options) {
    const load = () => import('./members/MemberRolePopup.vue')
    const popup = openPopup(load, options, { rejectOnDismiss: true, owner: 'island' })
    // Most openers don't wait for its end.
    popup.catch(() => {})
    return popup
  },
  popupInviteRankList: () => openPopup(() => import('./invite/InviteRank.vue'), {}, { owner: 'island' }),
  punishmentUser: (options) =>
    openPopup(() => import('./moderation/ZuDialogPunishment.vue'), options, { owner: 'island' }),
  removePost: (options) => openPopup(() => import('./moderation/ZuDialogRemovePost.vue'), options),
} satisfies Partial<PopupOpeners>
