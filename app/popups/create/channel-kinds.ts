import { CHANNEL_TYPE } from '@/core/constants'

export interface ChannelKind {
  /** A `CHANNEL_TYPE`. */
  type: number
  name: string
  about: string
  /** Only the phone app makes such channels. */
  isForPhone?: boolean
}

/** What can be added to a group. */
export const CHANNEL_KINDS: ChannelKind[] = [
  {
    type: CHANNEL_TYPE.PAY_TEXT,
    name: '付费文字频道',
    about: '适合即时聊天、特定主题讨论、专业知识分享等场景，提供丰富的消息类型和互动方式',
    isForPhone: true,
  },
  {
    type: CHANNEL_TYPE.VOICE,
    name: '语音频道',
    about: '适用于在线活动、联机开黑、线上桌游和语音会议等场景。提供高质量的语音通讯服务',
    isForPhone: true,
  },
  {
    type: CHANNEL_TYPE.TEXT,
    name: '文字频道',
    about: '适用于发布公告、处理机器人消息等事务，只有群主和超级管理员有发言权限',
  },
  {
    type: CHANNEL_TYPE.ARTICLE,
    name: '帖子频道',
    about: '适用于论坛交流、内容创作、征集类活动等场景',
  },
  {
    type: CHANNEL_TYPE.LINK,
    name: '链接频道',
    about: '将外部链接添加为频道，可以添加常用工具、外部主页、友谊社群等',
  },
  {
    type: CHANNEL_TYPE.GADGET,
    name: '添加群应用',
    about: 'Kivo提供的群运营工具，例如群内抽奖、投票等',
  },
]
