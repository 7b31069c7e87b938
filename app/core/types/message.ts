/** The attachment descriptor of messages, emoji and comments. */
export interface ResourceInfo {
  resourceType?: number
  url?: string
  coverUrl?: string
  width?: number
  height?: number
  size?: number
  name?: string
  /** 1 marks a sticker. */
  useType?: number
}

/** An item of a broker payload. */
export interface MqttMessage<T = Record<string, unknown>> {
  baseType: number
  subType: number
  msg: T
}

/** A message of an island's channel. */
export interface ChannelMessage {
  /** The 64-bit id as decimal text; the numeric `id` is not exact. */
  ids: string
  id?: number
  islandId: number
  channelId: number
  /** Client-made id that ties a local copy to the server's copy. */
  tk?: string
  type: number
  content: string
  createTime: number
  sender: number
}
