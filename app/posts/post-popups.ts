import type { PopupOpeners, PostOptions, TemplateOptions } from '@/core/popups/openers'
import { openPopup, PopupDismissed } from '@/core/popups/popup'

const publishArticle = (options: PostOptions) =>
  openPopup(() => import('./publish/PublishPopup.vue'), options, { rejectOnDismiss: true })

function openTemplateEditor(options: TemplateOptions) {
  const load = () => import('./homepage/ZuTemplateEditor.vue')
  return openPopup(load, options, { rejectOnDismiss: true }).catch((error: unknown) => {
    throw error instanceof PopupDismissed ? new Error('close') : error
  })
}

export const postOpeners = {
  publishArticle: publishArticle as PopupOpeners['publishArticle'],
  openTemplateEditor,
} satisfies Partial<PopupOpeners>
