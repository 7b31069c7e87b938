import type { PopupOpeners } from '@/core/openers'
import { managementOpeners } from '@/island-admin/openers'
import { popupOpeners } from '@/popups/openers'
import { postOpeners } from '@/posts/openers'
import { profileOpeners } from '@/profiles/openers'

/** Popups that subjects offer to each other and to the floors below; each subject lists its own. */
export const subjectOpeners = {
  ...managementOpeners,
  ...popupOpeners,
  ...postOpeners,
  ...profileOpeners,
} satisfies Partial<PopupOpeners>
