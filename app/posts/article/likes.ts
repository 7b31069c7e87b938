import { getArticleDetail, getCommentDetail, getReplyListByPage, likeArticle } from '@/core/api'
import { LIKE_TYPE } from '@/core/constants'
import { useMarks } from '@/core/requests/marks'
import type { Article, ArticleComment, Id } from '@/core/types'
import { isReply, isSameId } from '../comments/kinds'

type Liked = Pick<Article, 'liked' | 'countLike'>

async function readReply({ id, commentId }: ArticleComment): Promise<Liked> {
  for (let p = 1; ; p++) {
    const { list, page } = await getReplyListByPage({ commentId: commentId!, p })
    const reply = list.find((one) => isSameId(one.id, id))
    if (reply || p >= page.pageCount) return reply ?? {}
  }
}

/** Likes posts, comments and replies, and takes likes back. */
export function useLikes() {
  const change = useMarks<boolean>()

  function turn(record: Liked, relatedId: Id, type: number, readAgain: () => Promise<Liked>) {
    const from = Boolean(record.liked)
    return change(relatedId, {
      from,
      to: !from,
      show(isLiked) {
        if (isLiked === Boolean(record.liked)) return
        record.liked = Number(isLiked)
        record.countLike = Math.max(0, (record.countLike ?? 0) + (isLiked ? 1 : -1))
      },
      async flip() {
        record.countLike = (await likeArticle({ relatedId, type })).countLike
      },
      read: async () => Boolean((await readAgain()).liked),
    })
  }

  return {
    likePost(post: Article) {
      const { ids: articleId } = post
      const readAgain = async () => (await getArticleDetail({ articleId }, { allowToastCode: [] })).article
      return turn(post, articleId, LIKE_TYPE.ARTICLE, readAgain)
    },
    likeComment(comment: ArticleComment) {
      const { id: commentId } = comment
      if (isReply(comment)) return turn(comment, commentId, LIKE_TYPE.REPLY, () => readReply(comment))
      const readAgain = async () => (await getCommentDetail({ commentId })).comment
      return turn(comment, commentId, LIKE_TYPE.COMMENT, readAgain)
    },
  }
}
