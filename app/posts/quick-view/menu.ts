import { ARTICLE_TYPE, CHANNEL_TYPE, COMPLAINT_TARGET_TYPE } from '@/core/constants'
import { openers, type ContextMenuItem } from '@/core/popups/openers'
import { authPermission } from '@/core/permission'
import { store } from '@/core/store'
import type { Article } from '@/core/types'
import { copyToClipboard } from '@/core/utils/clipboard'
import type { useActions } from './use-actions'

const complain = ({ uid, ids }: Article) =>
  openers.popupComplaint({ targetUserId: uid, targetType: COMPLAINT_TARGET_TYPE.ARTICLE, targetId: ids })

type Row = [isShown: boolean, title: string, iconName: string, act: (post: Article) => unknown]

/** What the reader may do with a post beside liking and sharing it. */
export function postMenu(
  post: Article,
  /** What the reader may do in the post's channel. */
  permission: string | undefined,
  actions: ReturnType<typeof useActions> & { move: () => void },
): ContextMenuItem[] {
  const isOwn = post.uid === store.state.user.user.uid
  const isArticleChannel = post.channelType === CHANNEL_TYPE.ARTICLE
  const manages = isArticleChannel && authPermission.MANAGE_ARTICLES(permission)
  const managesResources = post.channelType === CHANNEL_TYPE.RESOURCE && authPermission.MANAGE_RES(permission)
  const mayEdit = (isArticleChannel && isOwn && post.type === ARTICLE_TYPE.ARTICLE) || managesResources
  const mayDelete = isArticleChannel && (isOwn || authPermission.DELETE_ARTICLES(permission))

  const rows: Row[] = [
    [manages, post.topped ? '取消置顶' : '置顶', post.topped ? 'pin_off' : 'pin', actions.pin],
    [manages, post.essence ? '取消精华帖' : '设为精华帖', 'essence', actions.markEssence],
    [manages, post.hasLock ? '取消锁定' : '锁定帖子', post.hasLock ? 'unlock' : 'lock', actions.lock],
    [manages, '移动帖子', 'move', actions.move],
    [mayEdit, '编辑', 'edit', actions.edit],
    [mayDelete, '删除', 'delete', actions.remove],
    [!isOwn, '投诉', 'flag', complain],
    [store.state.common.devMode, '复制ID', 'copy', ({ ids }) => copyToClipboard(ids, '复制成功')],
  ]
  return rows
    .filter(([isShown]) => isShown)
    .map(([, title, iconName, act]) => ({
      title,
      iconName,
      cb: () => void act(post),
      style: title === '删除' ? { color: 'var(--danger)' } : undefined,
    }))
}
