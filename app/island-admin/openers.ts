import type { PopupOpeners } from '@/core/openers'
import { openPopup } from '@/core/popup'

/** The popups of island management that others open. */
export const managementOpeners = {
  openMemberRolePopup(options) {
    const load = () => import('./members/MemberRolePopup.vue')
    const popup = openPopup(load, options, { rejectOnDismiss: true, owner: 'island' })
    // Most openers don't wait for its end.
    popup.catch(() => {})
    return popup
  },
} satisfies Partial<PopupOpeners>
