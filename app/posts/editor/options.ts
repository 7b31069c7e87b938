import type { PostOptions } from '@/core/popups/openers'

/** The `ids` of what many posts are made from; the service has no such post. */
export const BATCH_PUBLISH = 'batch_publish'

/** Whether a post that is there already is changed. */
export const isEdited = ({ article }: PostOptions) => Boolean(article?.ids && article.ids !== BATCH_PUBLISH)

declare module '@tiptap/core' {
  interface Editor {
    /** What the tool bar, the dialogs and the boxes in the text share with the editor. */
    $kivo_data: {
      options: PostOptions
      /** False while a caption is written, which knows no formats. */
      isEnableTools: boolean
    }
  }
}
