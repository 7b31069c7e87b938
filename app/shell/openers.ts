import type { PopupOpeners } from '@/core/openers'
import { popupOpeners } from '@/popups/openers'
import { postOpeners } from '@/posts/openers'

/** Popups that subjects offer to each other and to the floors below; each subject lists its own. */
export const subjectOpeners = { ...popupOpeners, ...postOpeners } satisfies Partial<PopupOpeners>
