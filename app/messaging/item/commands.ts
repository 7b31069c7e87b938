import { addUserExpression, getUserExpressions, ISLAND_CMT_TYPE, type Expression } from '@/core/api'
import { REMOVE_POST_TYPE } from '@/core/constants'
import { visibleText } from '@/core/messages/visible-content'
import { showBindingMobile } from '@/core/sign-in/mobile-guard'
import { openers } from '@/core/popups/openers'
import { parseField } from '@/core/requests/records'
import { useRequest } from '@/core/requests'
import { store } from '@/core/store'
import type { ResourceInfo } from '@/core/types'
import { copyToClipboard } from '@/core/utils/clipboard'
import { askDangerous, showModal, toast } from '@/core/utils/feedback'
import { isWebAddress } from '@contract/outside-addresses'
import type { MessageActions } from './actions'
import type { ViewMessage } from './message'
import { repostAddress } from './repost'
import { withEdit } from './unsaved-edits'

const ask = async (content: string) => (await showModal({ title: '提示', content })).confirm

/** What there is to copy of a message: its own text or, without one, what it forwards. */
export function textToCopy(item: ViewMessage): string {
  const own = visibleText(withEdit(item), store.state.user.user.uid)
  if (own || item.violation || item.type !== ISLAND_CMT_TYPE.repost) return own
  const address = repostAddress(item.relatedJumpUrl) ?? ''
  return [item.relatedContent, isWebAddress(address) && address].filter(Boolean).join('\n')
}

export const copyText = (item: ViewMessage) => copyToClipboard(textToCopy(item), '已复制到剪贴板')

/** Puts a picture into the user's own emoji. */
export async function collectEmoji({ resourceInfo, uid }: ViewMessage): Promise<void> {
  if (!store.state.user.user.uid) return void openers.login()
  if (showBindingMobile()) return
  let isKnown = false
  const isThere = await useRequest().run(async () => {
    const { list } = await getUserExpressions()
    const addressOf = (known: Expression) => parseField<ResourceInfo>(known.resourceInfo, {}).resourceUrl
    isKnown = list.some((known) => addressOf(known) === resourceInfo?.resourceUrl)
    const copy = JSON.stringify({ ...resourceInfo, hide: 0 })
    if (!isKnown) await addUserExpression({ resourceInfo: copy, relatedUid: uid })
  })
  if (isThere) toast(isKnown ? '该表情已存在' : '已收藏表情')
}

export async function pinOrUnpin(
  { ids = '', topStatus }: ViewMessage,
  actions: MessageActions,
): Promise<void> {
  const pin = topStatus !== 1
  if (await ask(`确定要${pin ? '' : '取消'}置顶该消息吗？`)) actions.top({ messageId: ids, pin })
}

/** Takes the user's own message back, or removes somebody else's with a reason. */
export async function withdrawMessage(item: ViewMessage, actions: MessageActions): Promise<void> {
  if (item.uid === store.state.user.user.uid) {
    // The message can be written again, so Enter may confirm.
    const { confirm } = await showModal({ title: '提示', content: '确定要撤回此消息吗？' })
    if (confirm) actions.delete(item)
    return
  }
  void openers.removePost({
    type: REMOVE_POST_TYPE.MESSAGE,
    action({ handleClose, reason, noticeChannelId }) {
      actions.delete(item, { reason, noticeChannelId })
      handleClose()
    },
  })
}

/** Gives up a message that could not be sent. */
export async function discard(item: ViewMessage, actions: MessageActions): Promise<void> {
  if (await askDangerous({ title: '提示', content: '确定要删除此消息吗？' })) actions.delete(item)
}

/** Takes a message out of sight that the user alone can see. */
export async function ignore(item: ViewMessage, actions: MessageActions): Promise<void> {
  if (await ask('确定要忽略此消息吗？')) actions.delete(item, { callApi: false })
}
