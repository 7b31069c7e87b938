import { reportArticleShare } from '@/core/api'
import { SHARE_TYPE, WEB_HOST } from '@/core/constants'
import { openers } from '@/core/popups/openers'
import { store } from '@/core/store'
import type { Article } from '@/core/types'
import { getAuditNickName } from '@/core/utils/audit'
import { plainTitle } from '../list/post-item'

const MAX_TITLE = 30

/**
 * Lets the reader share a post from the open island, also one that stands elsewhere. One without a title goes by how it
 * begins.
 */
export function sharePost(post: Article, articleIslandTitle?: string): void {
  const { uid, prevNickName = '' } = store.state.user.user
  const { island } = store.state.island
  reportArticleShare({ articleId: post.ids }).catch(() => {})
  void openers.popupShareFrame({
    type: SHARE_TYPE.ARTICLE,
    islandId: island.id,
    islandTitle: island.title ?? '',
    articleIslandTitle,
    inviter: uid ? prevNickName : '',
    articleTitle: post.articleTitle || [...plainTitle(post)].slice(0, MAX_TITLE).join(''),
    articleContent: post.content,
    articleUser: getAuditNickName(post, uid),
    copyLink: `${WEB_HOST}/p/${post.ids}`,
  })
}
