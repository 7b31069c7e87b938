import { onBeforeUnmount } from 'vue'
import { ARTICLE_DRAFT } from '@/core/constants'
import { useTimers } from '@/core/lifetime'
import { jsonStorage } from '@/core/storage'

export interface ArticleDraft {
  articleTitle: string
  richText: string
}

export const readDraft = () => jsonStorage.get<Partial<ArticleDraft>>(ARTICLE_DRAFT) ?? {}
export const removeDraft = () => jsonStorage.remove(ARTICLE_DRAFT)

const PAUSE = 200

/** Keeps what is written at most a moment after it was typed, and at the latest when the editor closes. */
export function useDraft(read: () => ArticleDraft): () => void {
  const { after } = useTimers()
  let isWaiting = false

  function save() {
    if (!isWaiting) return
    isWaiting = false
    try {
      jsonStorage.set(ARTICLE_DRAFT, read())
    } catch (error) {
      console.error('the draft cannot be kept', error)
    }
  }
  onBeforeUnmount(save)
  return () => {
    if (!isWaiting) after(PAUSE, save)
    isWaiting = true
  }
}
