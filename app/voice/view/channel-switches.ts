import { saveChannelRights } from '@/core/channel-rights'
import { VOICE_PATTERN } from '@/core/constants'
import { AUTH_PERMISSION_MAP, AUTH_PERMISSION_OPERATE_TYPE as STATE, authPermission } from '@/core/permission'
import { useRequest } from '@/core/requests'
import type { Channel } from '@/core/types'
import { showLoading, showModal, toast } from '@/core/utils/feedback'

interface ChannelSwitch {
  permission: 'SPEAK' | 'SEND_MESSAGES' | 'APPLY_MIC' | 'CONNECT'
  title: string
  /** What the administrator is asked before the members lose the permission. */
  question: string
  /** The one `VOICE_PATTERN` in which it makes sense. */
  pattern?: number
}

/** What an administrator can forbid all members of a voice channel at once. */
export const CHANNEL_SWITCHES: ChannelSwitch[] = [
  {
    permission: 'SPEAK',
    title: '全体语音静音',
    question: '是否要将除管理员外的其他成员设置为静音？',
    pattern: VOICE_PATTERN.FREE,
  },
  { permission: 'SEND_MESSAGES', title: '禁止文字聊天', question: '是否要禁止频道内发送文字消息？' },
  { permission: 'APPLY_MIC', title: '禁止成员举手', question: '', pattern: VOICE_PATTERN.MEETING },
  { permission: 'CONNECT', title: '锁定频道', question: '是否要禁止除管理员外的其他成员连接频道？' },
]

export const isForbidden = ({ deny }: Pick<Channel, 'deny'>, { permission }: ChannelSwitch) =>
  authPermission[permission](deny, true)

/** Forbids the members something after a question, or allows it again. */
export async function flipSwitch(channel: Channel, choice: ChannelSwitch): Promise<void> {
  const { permission, title, question } = choice
  const forbids = !isForbidden(channel, choice)
  if (forbids) {
    const { confirm } = await showModal({ title, content: question, confirmText: title })
    if (!confirm) return
  }
  const state = forbids ? STATE.DENY : STATE.ALLOW
  const { key } = AUTH_PERMISSION_MAP[permission]
  const hideLoading = showLoading()
  const save = () =>
    saveChannelRights(channel, (now) => authPermission.setPermissionValueByType(state, now, key))
  if (await useRequest().run(save).finally(hideLoading)) toast('保存成功')
}
