import { onScopeDispose, ref, shallowRef } from 'vue'
import { getArticleDetail } from '@/core/api'
import { ARTICLE_STATUS } from '@/core/constants'
import { ApiError } from '@/core/requests/http'
import { latest, type LoadState } from '@/core/requests'
import { store } from '@/core/store'
import type { Article, Id } from '@/core/types'
import { toast } from '@/core/utils/feedback'
import { articleReportRead } from '@/core/utils/islands'
import { askForComments, type CommentsAhead } from '../comments/comments-ahead'

/** Failures that have a picture of their own. */
export const ARTICLE_ERROR = {
  PERMISSION: -18004,
  DELETE: -18000,
  VIOLATIONS: -18003,
  INREVIEW: -18007,
} as const
const EXPLAINED: number[] = Object.values(ARTICLE_ERROR)

const REMARKS: Record<number, string> = {
  [ARTICLE_STATUS.review]: '帖子审核中',
  [ARTICLE_STATUS.editReview]: '帖子审核中',
  [ARTICLE_STATUS.violation]: '帖子违规',
}

/** Loads the post with this id, and asks for its first comments at the same time. */
export function useArticle(articleId: () => Id) {
  const article = ref<Article>()
  const commentsAhead = shallowRef<CommentsAhead>()
  const articleErrorCode = ref<number>()
  const state = ref<LoadState>('idle')
  const request = latest()
  onScopeDispose(request.cancel)

  function fail(error: unknown) {
    const { status, message } = error instanceof ApiError ? error : {}
    if (status && EXPLAINED.includes(status)) {
      articleErrorCode.value = status
      state.value = 'idle'
      return
    }
    state.value = 'failed'
    if (status) toast({ message: message ?? '', type: 'error' })
  }

  /** Gives the post, or nothing when it can't be shown. What a newer call has overtaken never settles it. */
  async function load(): Promise<{ article?: Article } | undefined> {
    const id = articleId()
    void articleReportRead(id)
    article.value = undefined
    articleErrorCode.value = undefined
    state.value = 'loading'
    try {
      const coming = request.run(() => getArticleDetail({ articleId: id }, { allowToastCode: [] }))
      // Most posts are opened from the channel on show, whose order their comments then have.
      commentsAhead.value = askForComments(id, store.state.island.channel.articleCommentSort)
      const reply = await coming
      if (!reply) return undefined
      state.value = 'idle'
      article.value = reply.value.article
      const remark = REMARKS[reply.value.article.status]
      if (remark) toast({ message: remark, type: 'error' })
    } catch (error) {
      fail(error)
    }
    return { article: article.value }
  }
  return { article, commentsAhead, articleErrorCode, state, load }
}
