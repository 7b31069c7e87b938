import { ISLAND_CMT_TYPE } from '@/core/api'
import { visibleContent, visibleText } from '@/core/messages/visible-content'
import type { ChannelMessage } from '@/core/types'
import type { ViewMessage } from '../item'

/** A pinned message in one line: the mark of its kind, and its text. */
export function summaryOf(message: ViewMessage | ChannelMessage, myUid: number) {
  const text = visibleContent(message).instead || visibleText(message, myUid)
  switch (message.type) {
    case ISLAND_CMT_TYPE.pic:
      return { mark: '[图片]' }
    case ISLAND_CMT_TYPE.video:
      return { mark: '[视频]' }
    case ISLAND_CMT_TYPE.repost:
      return { mark: `[链接] ${message.relatedContent || message.relatedSource || ''}` }
    case ISLAND_CMT_TYPE.file:
      return { mark: '[文件]' }
    case ISLAND_CMT_TYPE.card:
      return { mark: '[卡片]', text }
    case ISLAND_CMT_TYPE.redEnvelope:
      return { mark: '[红包]' }
    default:
      return { text }
  }
}
