import { onBeforeUnmount } from 'vue'
import { ARTICLE_DRAFT } from '@/core/constants'
import { getInputDraft, putInputDraft, removeInputDraft, type InputDraft } from '@/core/messages/database'
import { useTimers } from '@/core/page/lifetime'
import { jsonStorage } from '@/core/storage'
import { store } from '@/core/store'

export type ArticleDraft = NonNullable<InputDraft['post']>

/** The post that the signed-in user is writing. Who signs out leaves it behind, for this account alone. */
export function ownDraft() {
  const { uid } = store.state.user.user
  const key = { draftId: 0, type: 'article', uid }
  /** Earlier versions kept it in local storage, which Chromium writes to the disk up to a minute late. */
  const earlierPlace = `${ARTICLE_DRAFT}_${uid}`

  const save = (post: ArticleDraft) => putInputDraft({ ...key, post })

  return {
    save,
    remove: () => removeInputDraft(key),
    async read(): Promise<Partial<ArticleDraft>> {
      const post = (await getInputDraft(key).catch(() => undefined))?.post
      const earlier = jsonStorage.get<ArticleDraft>(earlierPlace)
      if (earlier && (post || (await save(earlier)))) jsonStorage.remove(earlierPlace)
      return post ?? earlier ?? {}
    },
  }
}

const PAUSE = 200

/** Keeps what is written at most a moment after it was typed, and at the latest when the editor closes. */
export function useDraft(read: () => ArticleDraft): () => void {
  const { after } = useTimers()
  const draft = ownDraft()
  let isWaiting = false

  function save() {
    if (!isWaiting) return
    isWaiting = false
    void draft.save(read())
  }
  onBeforeUnmount(save)
  return () => {
    if (!isWaiting) after(PAUSE, save)
    isWaiting = true
  }
}
