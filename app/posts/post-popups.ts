import type { PopupOpeners, PostOptions, TemplateOptions } from '@/core/openers'
import { openPopup, PopupDismissed } from '@/core/popup'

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
