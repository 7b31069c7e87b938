import type { PopupOpeners } from '@/core/popups/openers'
import { openPopup } from '@/core/popups/popup'
import { adminOpeners } from '@/island-admin/admin-popups'
import { memberOpeners } from '@/islands/members/member-popups'
import { uploadOpeners } from '@/messaging/upload-confirm/upload-popups'
import { popupOpeners } from '@/popups/shared-popups'
import { postOpeners } from '@/posts/post-popups'
import { profileOpeners } from '@/profiles/profile-popups'
import { resourceOpeners } from '@/resources/resource-popups'
import { bindingOpeners } from '@/settings/bindings/binding-popups'
import { signInOpeners } from '@/sign-in/sign-in-popups'
import { voiceOpeners } from '@/voice/voice-popups'
import { widgetOpeners } from '@/widgets/widget-popups'

/** Popups that subjects offer to each other and to the floors below; each subject lists its own. */
export const allOpeners = {
  ...widgetOpeners,
  ...signInOpeners,
  ...adminOpeners,
  ...bindingOpeners,
  ...memberOpeners,
  ...popupOpeners,
  ...postOpeners,
  ...profileOpeners,
  ...resourceOpeners,
  ...uploadOpeners,
  ...voiceOpeners,

  popupUpgrade: (options) =>
    openPopup(() => import('./root/ZuPopupUpgrade.vue'), options, { rejectOnDismiss: true }),
  downloadApp: () => openPopup(() => import('./web/ZuDownloadApp.vue')),
  openedInClient: () =>
    openPopup(() => import('./web/PopupOpenedInClient.vue'), {}, { rejectOnDismiss: true }),
} satisfies PopupOpeners
