import type { Flag, NameColor, UserBrief } from './user'

/** A community as the service returns it, with its owner's name and picture. */
export interface Island extends Partial<UserBrief>, NameColor {
  id: number
  /** The id as text. */
  ids?: string
  /** The public number by which people join. */
  gNo?: number | string
  title: string
  /** The owner's public number. */
  dNo?: number | string
  description?: string
  coverUrl?: string
  bannerUrl?: string
  auditTitle?: string
  auditDescription?: string
  auditCoverUrl?: string
  auditBannerUrl?: string
  type?: number
  typeName?: string
  /** -1 marks a dismissed island. */
  status?: number
  /** Whether visitors may look around. */
  open?: Flag
  /** An `ISLAND_JOIN_AUTH_TYPE` value. */
  joinAuth?: number
  joinQuestion?: string
  /** 2 shows the channels to members only. */
  viewAuth?: number
  privateMode?: Flag
  defaultChannelId?: number
  systemChannelId?: number
  welcomeContent?: string
  welcomeHashtagJson?: string
  helpTipClosed?: Flag
  notifySetting?: number
  /** What every member may do, as a permission value. */
  permission?: string
  countMember?: number
  userOnlineCnt?: number
  verifiedType?: number
  verifiedTitle?: string
  verifiedIconUrl?: string
  recommend?: Flag
  joinExploreRank?: Flag
  latestContentTimestamp?: number
  /** In the list of the user's islands: whether it is the user's own. */
  owner?: Flag
  /** Client marks. */
  isMember?: boolean
  unread?: boolean
}

/** An island's join rule as a visitor sees it. */
export interface JoinConfig {
  /** An `ISLAND_JOIN_AUTH_TYPE` value. */
  joinType: number
  questionList?: { question: string; answerList: { content: string; correct?: boolean }[] }[]
  joinIslandExt?: Record<string, unknown>
}

/** What may be posted in an island; the last three are JSON texts of lists. */
export interface SpeakRule {
  link: number
  share: number
  /** 1 refuses pictures that contain QR codes. */
  twoDimensional: number
  shieldingWordState: number
  shieldingWord: string
  /** User ids to which the rule does not apply. */
  memberList: string
  /** Role ids to which the rule does not apply. */
  identityGroup: string
}

export interface Gift {
  giftId: number
  title?: string
  icon?: string
  /** Hundredths of a bell. */
  bellAmount?: number
}
