import type { Id } from '@/core/types'

/** A post, or a comment with its replies. */
export interface PageEntry {
  /** A `POPUP_QUICKVIEW_TYPE` value. */
  type: number
  articleId?: Id
  /** Of a post the comment that is shown with all its replies. */
  commentId?: Id
}
