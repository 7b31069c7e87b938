import type { CHANNEL_TYPE, ValueOf } from '../constants'

/** One channel of an island. */
export interface Channel {
  channelId: number
  islandId: number
  title: string
  channelType: ValueOf<typeof CHANNEL_TYPE>
  groupId?: number
  /** The user's own permission value in this channel. */
  permission?: string
}

export interface ChannelGroup {
  groupId: number
  title: string
  channelList: Channel[]
}
