import { CHANNEL_TYPE } from '@/core/constants'

const ICONS: Record<number, string> = {
  [CHANNEL_TYPE.TEXT]: 'text_channel',
  [CHANNEL_TYPE.PAY_TEXT]: 'text_channel',
  [CHANNEL_TYPE.VOICE]: 'voice_channel',
  [CHANNEL_TYPE.FEEDS]: 'feeds',
  [CHANNEL_TYPE.ARTICLE]: 'article',
  [CHANNEL_TYPE.LINK]: 'link',
  [CHANNEL_TYPE.RESOURCE]: 'resource',
  [CHANNEL_TYPE.GADGET]: 'gadget',
}

/** The icon of a `CHANNEL_TYPE`. */
export const channelIcon = (type = 0) => ICONS[type] ?? 'text_channel'
