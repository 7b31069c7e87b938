import type { Ref, ShallowRef } from 'vue'
import {
  cancelCollectArticle,
  cancelTopArticle,
  collectArticle,
  deleteArticle,
  getArticleDetail,
  lockArticle,
  setArticleEssence,
  topArticle,
} from '@/core/api'
import { bus } from '@/core/bus'
import { ARTICLE_STATUS, REMOVE_POST_TYPE } from '@/core/constants'
import { showBindingMobile } from '@/core/sign-in/mobile-guard'
import { useIsGone } from '@/core/page/lifetime'
import { openers } from '@/core/popups/openers'
import { authPermission } from '@/core/permission'
import { useRequest } from '@/core/requests'
import { store } from '@/core/store'
import type { Article, Channel } from '@/core/types'
import { askDangerous, hideLoading, showLoading, showModal, toast } from '@/core/utils/feedback'
import { sharePost } from '../article/share'

interface PostView {
  handleSetPageDataEvent: (article: Article) => void
  handleEmit: (type: string, options: unknown) => void
}

interface Hooks {
  article: Readonly<Ref<Article | undefined>>
  channel: Readonly<Ref<Partial<Channel>>>
  view: Readonly<ShallowRef<PostView | null>>
  close: () => void
  /** The post is now one of those that the user keeps. */
  collected: () => void
}

/** What can be done with the post on show. Each action stays with its post, whatever is shown when the reply comes. */
export function useActions({ article, channel, view, close, collected }: Hooks) {
  const { isBusy, run } = useRequest()
  // Each of these can be pressed while another is under way.
  const { run: collectOnce } = useRequest()
  const { run: pinOnce } = useRequest()
  const { run: lockOnce } = useRequest()
  const isGone = useIsGone()
  const isShown = ({ ids }: Article) => article.value?.ids === ids
  const tellLists = (type: string, options: unknown) =>
    bus.$emit('EVENTBUS_ARTICLE_LIST_UPDATE', { type, options })

  /** Runs a request under a loading mark; gives whether the service has accepted. */
  async function runMarked(request: () => Promise<unknown>, text?: string) {
    if (isBusy.value) return false
    showLoading(text)
    const isDone = await run(() => request())
    hideLoading()
    return isDone
  }

  async function collect(post: Article) {
    if (!store.state.user.user.uid) return void openers.login()
    const send = post.collected ? cancelCollectArticle : collectArticle
    if (!(await collectOnce(() => send({ articleId: post.ids })))) return
    post.collected = post.collected ? 0 : 1
    if (post.collected && isShown(post)) collected()
  }

  async function pin(post: Article) {
    const send = post.topped ? cancelTopArticle : topArticle
    if (!(await pinOnce(() => send({ articleId: post.ids })))) return
    post.topped = post.topped ? 0 : 1
    tellLists('changeTopped', post)
  }

  async function markEssence(post: Article) {
    if (!authPermission.MANAGE_ARTICLES(channel.value.permission)) return toast('暂无权限')
    const essence = post.essence ? 0 : 1
    if (!(await runMarked(() => setArticleEssence({ articleId: post.ids, essence })))) return
    post.essence = essence
    tellLists('update', post)
  }

  async function lock(post: Article) {
    const value = post.hasLock ? 0 : 1
    if (!(await lockOnce(() => lockArticle({ articleId: post.ids, lock: value })))) return
    toast(value ? '已锁定' : '已取消锁定')
    post.hasLock = value
  }

  async function edit({ ids }: Article) {
    if (showBindingMobile()) return
    // Another manager may have edited it since.
    let post!: Article
    const isRead = await runMarked(
      async () => ({ article: post } = await getArticleDetail({ articleId: ids })),
    )
    if (!isRead || isGone()) return
    if (post.status === ARTICLE_STATUS.violation) {
      return toast({ message: '帖子违规，不可再编辑', type: 'error' })
    }
    const { islandId, channelId, type } = post
    const { cantQrcode } = store.getters
    const { isOwner } = store.state.island
    // Closing the editor changes nothing.
    const edited = await openers
      .publishArticle({ islandId, channelId, type, article: post, cantQrcode, isOwner })
      .catch(() => undefined)
    if (!edited) return
    if (edited.status === ARTICLE_STATUS.review || edited.status === ARTICLE_STATUS.editReview) {
      void showModal({
        title: '提示',
        content: '发布成功，待通过审核后即可正常展示。',
        confirmText: '我知道了',
        showCancel: false,
      })
    }
    if (isShown(edited)) view.value?.handleSetPageDataEvent(edited)
    tellLists('update', edited)
  }

  async function remove(post: Article) {
    const send = (reason: { reason?: string; noticeChannelId?: number } = {}) =>
      runMarked(() => deleteArticle({ articleId: post.ids, ...reason }), '删除中')
    function finish(isDone: boolean) {
      if (!isDone) return
      tellLists('delete', post.ids)
      if (isShown(post)) close()
    }
    if (post.uid === store.state.user.user.uid) {
      if (await askDangerous({ content: '是否删除该帖子？' })) finish(await send())
      return
    }
    await openers.removePost({
      type: REMOVE_POST_TYPE.ARTICLE,
      islandId: post.islandId,
      async action({ handleClose, ...reason }) {
        handleClose()
        finish(await send(reason))
      },
    })
  }
  return { isBusy, share: sharePost, collect, pin, markEssence, lock, edit, remove }
}
