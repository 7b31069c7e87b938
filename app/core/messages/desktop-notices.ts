import { previewOf } from '../broker/conversations'
import { LOCAL_APP_MESSAGE_SWITCH } from '../constants'
import { host } from '../host'
import { navigation } from '../page/navigation'
import { jsonStorage } from '../storage'
import type { ChatMessage } from '../types'
import { notifyMsg } from '../utils/feedback'
import { withoutAddresses } from '../utils/text'

/** Whether the user wants to see new messages on the desktop. */
export const wantsNotices = () => Number(jsonStorage.get(LOCAL_APP_MESSAGE_SWITCH)) > 0

/** Shows a private message on the desktop; a click leads to its conversation. */
export function showChatNotice(message: ChatMessage): void {
  const { senderUid, senderNickname, senderAvatarUrl, content } = message
  notifyMsg({
    title: `${senderNickname || '有人'} 给你发私信了`,
    content: withoutAddresses(previewOf(message) ?? content),
    icon: senderAvatarUrl,
    clickCallBack() {
      void navigation.push(`/channel/chat/${senderUid}`)
      host.send('EVENT_FOCUS')
    },
  }).catch(() => {})
}
