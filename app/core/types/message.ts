import type { Flag, NameColor, UserBrief, WornPoap } from './user'
import type { Role } from './member'

/** The attachment descriptor of messages, emoji and comments; it travels as JSON text. */
export interface ResourceInfo {
  /** A `RESOURCE_TYPE` value, in private chat a `CHAT_RESOURCE_TYPE` value. */
  resourceType?: number
  resourceUrl?: string
  coverUrl?: string
  fileName?: string
  width?: number
  height?: number
  /** Bytes. */
  size?: number
  isOriginalPhoto?: Flag
  /** Shown behind the spoiler mask. */
  hide?: Flag
  /** 1 marks a sticker. */
  useType?: number
}

/** A file on the user's disk that a message still has to upload. */
export interface LocalFile {
  type: string
  path: string
  name: string
}

export interface MessageReaction {
  /** The emoji in its wire form. */
  reaction: string
  count: number
  hasClick?: Flag
}

export interface GiftCount {
  giftId: number
  giftCount: number
  targetId?: number | string
}

/** A message of an island's channel. */
export interface ChannelMessage extends UserBrief, NameColor {
  /** The 64-bit id as decimal text (the numeric `id` is not exact); a local copy has none. */
  ids?: string
  id?: number
  islandId: number
  islandChannelId: number
  /** Some broker items name the channel so. */
  channelId?: number
  /** Client-made id that ties a local copy to the server's copy. */
  tk?: string
  /** An `ISLAND_CMT_TYPE` value. */
  type: number
  /** 4 carries mentions as tokens, 0 or none as the two offset lists. */
  ver?: number
  content: string
  mentionTargetsJson?: string
  hashtagJson?: string
  mentionUsers?: Pick<UserBrief, 'uid' | 'nickName' | 'auditNickName'>[]
  mentionRoles?: Pick<Role, 'id' | 'title' | 'color' | 'fancyColor'>[]
  mentionChannels?: { id: number; title: string }[]
  mentionAll?: Flag
  mentionOnline?: Flag
  /** Ids joined by ",". */
  mentionUids?: string
  mentionRoleIds?: string

  /** Milliseconds. */
  createTime: number
  lastUpdateTime?: number
  /** 2 marks an edited message. */
  status?: number
  edited?: Flag
  /** Above 0 the content is withheld. */
  violation?: number
  topStatus?: number
  /** Only the user sees this message. */
  isPrivate?: Flag

  resourceInfo?: ResourceInfo
  resourceJson?: string
  /** The content of a bot's card. */
  cardJson?: string
  referencedMessageId?: number | string
  referencedMessageIds?: string
  referencedMessage?: ChannelMessage | null
  relatedType?: number
  relatedContent?: string
  relatedImageUrl?: string
  relatedJumpUrl?: string
  relatedSource?: string
  relatedIconUrl?: string
  /** An app link of a system message. */
  jumpUrl?: string

  cmtReaction?: { reactionList?: MessageReaction[] }
  giftCountList?: GiftCount[]
  canGifts?: Flag

  /** Whether the sender is a member of the island. */
  member?: Flag
  bot?: Flag
  useGroupNickName?: Flag
  level?: number
  levelDesc?: string
  inUsePoapInfo?: WornPoap

  // Client marks.
  /** A local copy that the service has not accepted yet. */
  template?: boolean
  localFile?: LocalFile
  /** The message cache keeps a deleted message's place. */
  cacheRemove?: boolean
}

/** The pinned messages of a channel as the bar shows them. */
export interface TopMessageInfo {
  count: number
  topMessage: ChannelMessage | null
  /** 1 shows the bar. */
  topStatus: number
}
