import { ARTICLE_STATUS, ARTICLE_TYPE } from '@/core/constants'
import { showBindingMobile } from '@/core/sign-in/mobile-guard'
import { openers } from '@/core/popups/openers'
import { authPermission } from '@/core/permission'
import { store } from '@/core/store'
import type { Article } from '@/core/types'
import { showModal, toast } from '@/core/utils/feedback'

/** Lets the user write a post for the open channel, and gives it when it was published. */
export async function writePost(handleShowJoin: () => void): Promise<Article | undefined> {
  const { uid } = store.state.user.user
  if (!uid) return void openers.login()
  if (showBindingMobile()) return undefined
  const { channel, isMember, isOwner } = store.state.island
  if (!isMember) {
    const { confirm } = await showModal({
      title: '你还不能发帖',
      content: '加入此超级群后，才可以发帖哦',
      confirmText: '加入超级群',
      cancelText: '我再想想',
    })
    if (confirm) handleShowJoin()
    return undefined
  }
  if (!authPermission.PUBLISH_ARTICLES(channel.permission)) return void toast('暂无权限')

  const article = await openers
    .publishArticle({
      type: ARTICLE_TYPE.ARTICLE,
      islandId: channel.islandId!,
      channelId: channel.id!,
      uid,
      isOwner,
      draft: true,
      cantQrcode: store.getters.cantQrcode,
    })
    // Closing the editor publishes nothing.
    .catch(() => undefined)
  if (article?.status === ARTICLE_STATUS.review || article?.status === ARTICLE_STATUS.editReview) {
    void showModal({
      title: '提示',
      content: '发布成功，待通过审核后即可正常展示。',
      confirmText: '我知道了',
      showCancel: false,
    })
  }
  return article
}
