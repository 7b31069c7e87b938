import type { PointsConfig } from './points'
import type { Flag, NameColor, OnlineState, UserBrief, WornPoap } from './user'

export interface Role extends NameColor {
  id: number
  title: string
  description?: string
  /** What the role allows, as a permission value. */
  permission?: string
  privilege?: string
  /** A higher level ranks higher. */
  level?: number
  /** 1 marks a role that only bots hold. */
  bot?: Flag
  countMember?: number
  relatedChannelId?: number
  relatedChannelTitle?: string
  relatedSubscriptionPackId?: number
  relatedSubscriptionPackTitle?: string
  /** When the member loses the role; -1 never. Only on the roles of a member. */
  expireTimeMs?: number
}

/** A user's membership of an island. */
export interface IslandMember extends UserBrief, NameColor, Omit<OnlineState, 'userId'>, WornPoap {
  islandId?: number
  /** Whether the nickname is the island's own one. */
  useGroupNickName?: Flag
  roles?: Role[]
  /** 1 marks the island's owner. */
  role?: number
  isOwner?: Flag
  /** The level of the member's highest role; 0 without one. */
  userMaxLevel?: number
  /** The role whose colour the nickname takes. */
  customColorRoleId?: number
  /** 1 every message, 2 only mentions, 0 never. */
  notifySetting?: number
  bot?: Flag
  level?: number
  levelName?: string
  inUsePoapInfo?: WornPoap
  playingGame?: string
  voiceChannelName?: string
}

/** What a user's card shows about them in one island. */
export interface MemberFigures {
  /** 0 or missing for somebody who is no member. */
  joinDays?: number
  islandMember?: (IslandMember & { poapInfos?: { id: number; name: string; imageUrl: string }[] }) | null
  level?: number
  levelName?: string
  countComment?: number
  totalArticleLike?: number
  countEssence?: number
  countPunishmentLog?: number
  giftsMemberCount?: number
  points?: { point: number; pointsConfig: Pick<PointsConfig, 'open' | 'pointName' | 'attr'> }
  voiceInfo?: { channelId: number; channelTitle: string }
  voiceTag?: { voiceTagTitle?: string; voiceTagColor?: string }

  // Not of the island, but of the user everywhere.
  /** Whether the viewer follows the user. */
  relationship?: Flag
  followerCount?: number
  followCount?: number
  countBothJoinedIsland?: number
  totalLikes?: number
  totalListCollected?: number
  totalGratitude?: number
}
