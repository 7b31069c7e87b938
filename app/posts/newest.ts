import { getChannelArticles, getCommentList, getReplyListByPage } from '@/core/api'
import { ARTICLE_CHANNEL_SORT_TYPE, ARTICLE_COMMENT_SORT_TYPE } from '@/core/constants'
import { store } from '@/core/store'
import type { Article, ArticleComment, Id } from '@/core/types'

const PAGE_SIZE = 50

const isOwn = ({ uid }: Pick<Article, 'uid'>) => uid === store.state.user.user.uid

// What the user wrote last. It tells whether something arrived whose answer got lost, and is then its record.

export async function newestPost(channelId: Id): Promise<Article | undefined> {
  const { list } = await getChannelArticles({
    channelId,
    size: PAGE_SIZE,
    sort: ARTICLE_CHANNEL_SORT_TYPE.PUBLISH,
  })
  return list.find(isOwn)
}

export async function newestComment(articleId: Id): Promise<ArticleComment | undefined> {
  const { list } = await getCommentList({ articleId, size: PAGE_SIZE, sort: ARTICLE_COMMENT_SORT_TYPE.NEW })
  return list.find(isOwn)
}

/** Replies come the oldest first. */
export async function newestReply(commentId: Id): Promise<ArticleComment | undefined> {
  const fields = { commentId, size: PAGE_SIZE }
  const { list, page } = await getReplyListByPage(fields)
  const last =
    page && page.pageCount > 1 ? await getReplyListByPage({ ...fields, p: page.pageCount }) : { list }
  return last.list.findLast(isOwn)
}
