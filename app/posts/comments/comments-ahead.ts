import { getCommentList, getHotCommentList } from '@/core/api'
import { ARTICLE_COMMENT_SORT_TYPE } from '@/core/constants'
import type { Id } from '@/core/types'

export type CommentsAhead = ReturnType<typeof askForComments>

/**
 * Asks for the first comments on a post together with the post itself. Each reply is given once, since it grows old. What
 * has failed gives nothing: whoever shows the comments asks again, and tells of it.
 */
export function askForComments(articleId: Id, sort: number = ARTICLE_COMMENT_SORT_TYPE.NEW) {
  const options = { allowToastCode: [] }
  let page = getCommentList({ articleId, p: 1, sort }, options).catch(() => undefined)
  let hot = getHotCommentList({ articleId }, options).catch(() => undefined)
  const nothing = Promise.resolve(undefined)
  return {
    takePage(wanted: { p: number; sort: number }) {
      const taken = wanted.p === 1 && wanted.sort === sort ? page : nothing
      page = nothing
      return taken
    },
    takeHot() {
      const taken = hot
      hot = nothing
      return taken
    },
  }
}
