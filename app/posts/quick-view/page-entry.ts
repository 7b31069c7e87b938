import type { Article, Id } from '@/core/types'

/** A post, or a comment with its replies. */
export interface PageEntry {
  /** A `POPUP_QUICKVIEW_TYPE` value. */
  type: number
  articleId?: Id
  /** Of a post the comment that is shown with all its replies. */
  commentId?: Id
  /** What its list knows of the post, which shows until the post itself has come. */
  known?: Article
}
