import type { CSSProperties } from 'vue'
import { GUIDE_TYPE, WEB_IMAGE_BASE } from '@/core/constants'
import type { GuideTips } from '@/core/store/user'

export type GuideKey = keyof typeof GUIDE_TYPE

export interface Guide {
  title: string
  text?: string
  hasPicture?: boolean
  /** Guides of a later step wait until those of the earlier ones are confirmed. */
  step?: number
  /** The marker shows no circle: its view asks for the card. */
  isAsked?: boolean
  style?: CSSProperties
}

export const GUIDES: Record<GuideKey, Guide> = {
  CREATE_ISLAND: {
    title: '创建或加入一个群！',
    text: '如果你想要和朋友在一起做什么事，或者加入任意游戏组织、社团，可以在这里找到入口！',
    step: 1,
  },
  BIND_STEAM: { title: '绑定Steam账户', step: 1 },
  USER_SETTING: {
    title: '打开我的个人设置！',
    text: '个人资料、语音设置、夜间模式、通知等都在这里设置！',
    step: 1,
  },
  CHANNEL_TYPE: {
    title: '群里会有多个频道！',
    text: '你可以在文字频道间讨论不同的事物，可以使用语音实时聊天，还可以用帖子频道进行更深入的讨论。',
    hasPicture: true,
    step: 2,
  },
  ISLAND_SETTING: {
    title: '群相关功能都在这！',
    text: '你可以在这里打开群相关的设置项，以及更改群昵称等。',
    step: 2,
    style: { marginTop: '50px' },
  },
  TEXT_CHANNEL_SEND_MSG: {
    title: '跟大家说点什么？',
    text: '跟大家发送你的第一条消息，可以是文字，也可以是图片、视频、文件、频道！',
    hasPicture: true,
    step: 3,
  },
  FEATURE_ARTICLE_COLLECT: {
    title: '收藏成功！',
    text: '你可以在左上角头像-个人中心处找到你收藏的所有帖子',
    hasPicture: true,
    isAsked: true,
  },
  TEXT_CHANNEL_MSG_CONTEXT_MENU: { title: '文字的更多玩法？', text: '右键一条文字试试', hasPicture: true },
  WELCOME_VOICE_CHANNEL: {
    title: '欢迎进入语音频道',
    text: '这是你的语音控制面板，在这里控制你的扬声器、麦克风等状态，还可以通过设置将你的语音调整为最佳状态！',
    hasPicture: true,
    isAsked: true,
  },
  FEATURE_VOICE_RECORD: {
    title: '尽情歌唱！',
    text: '但如果想享受到我们最好的音质，请在设置中，将“回声消除、麦克风降噪、智能降噪”通通关闭！',
    isAsked: true,
  },
}

export const pictureOf = (key: GuideKey) =>
  GUIDES[key].hasPicture ? `${WEB_IMAGE_BASE}common/guide/${key}.png` : ''

/** Whether a guide has yet to be confirmed, and its turn has come. */
export function isDue(key: GuideKey, tips: GuideTips): boolean {
  const { step = 1 } = GUIDES[key]
  const waits = Object.entries(GUIDES).some(
    ([other, guide]) => step > 1 && guide.step && guide.step < step && tips[other as GuideKey]?.needToShow,
  )
  return Boolean(tips[key]?.needToShow) && !waits
}

/** Whether it is the one to look at now: of several circles only one moves. */
export const isNext = (key: GuideKey, tips: GuideTips) =>
  key === (Object.keys(GUIDES) as GuideKey[]).find((other) => !GUIDES[other].isAsked && isDue(other, tips))
