import type { PopupOpeners, PostOptions } from '@/core/openers'
import { openPopup } from '@/core/popup'

const publishArticle = (options: PostOptions) =>
  openPopup(() => import('./publish/PublishPopup.vue'), options, { rejectOnDismiss: true })

export const postOpeners = {
  publishArticle: publishArticle as PopupOpeners['publishArticle'],
} satisfies Partial<PopupOpeners>
