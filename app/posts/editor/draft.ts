import { onBeforeUnmount } from 'vue'
import { ARTICLE_DRAFT } from '@/core/constants'
import { useTimers } from '@/core/page/lifetime'
import { jsonStorage } from '@/core/storage'
import { store } from '@/core/store'

export interface ArticleDraft {
  articleTitle: string
  richText: string
}

/** Every account of this machine has a draft of its own. */
const ownDraft = () => `${ARTICLE_DRAFT}_${store.state.user.user.uid}`

export const readDraft = () => jsonStorage.get<Partial<ArticleDraft>>(ownDraft()) ?? {}
export const removeDraft = () => jsonStorage.remove(ownDraft())

const PAUSE = 200

/** Keeps what is written at most a moment after it was typed, and at the latest when the editor closes. */
export function useDraft(read: () => ArticleDraft): () => void {
  const { after } = useTimers()
  let isWaiting = false
  // Who signs out leaves the draft behind.
  const key = ownDraft()

  function save() {
    if (!isWaiting) return
    isWaiting = false
    try {
      jsonStorage.set(key, read())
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
