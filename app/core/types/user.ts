/** A numeric id; 64-bit ones travel as decimal text. */
export type Id = number | string

/** A switch as the service sends it: 1 and 0, or true and false. */
export type Flag = boolean | number

/** Values that its owner sees before they are approved. */
export interface UserAuditValues {
  auditNickName?: string | null
  auditAvatarUrl?: string | null
  auditSign?: string | null
  auditBackgroundUrl?: string | null
}

/** What every record of a person has in common. */
export interface UserBrief {
  uid: number
  nickName: string
  avatarUrl: string
  /** Whether the picture is a digital medal avatar. */
  usingNftAvatar?: Flag
  auditNickName?: string | null
  auditAvatarUrl?: string | null
}

/** The colour of a nickname: a plain one, or a `GRADIENT_COLOR` key that wins over it. */
export interface NameColor {
  color?: string
  fancyColor?: string
}

/** What somebody plays Animal Crossing as. */
export interface AnimalPassport {
  acIsland?: string
  /** "北半球" or "南半球". */
  acHemisphere?: string
  acFruit?: string
  /** The friend code: three groups of four, with hyphens between them. */
  acNo?: string
  /** When the player came to the island. */
  acRegisterDate?: number | string
  /** The account that the cloud album takes its pictures from. */
  acRelatedTid?: number | string
}

/** The `user` of a sign-in reply, or the signed-out user with uid 0. */
export interface SignedInUser extends UserBrief, UserAuditValues, AnimalPassport {
  mobile?: string
  countryCode?: string | number
  steamId?: string
  sign?: string
  backgroundUrl?: string
  sex?: number
  province?: string
  city?: string
  /** The public number. */
  dNo?: number | string
  userOnlineDevice?: number
  userOnlineState?: number
  /** The values as the service approved them. */
  prevNickName?: string
  prevAvatarUrl?: string
}

export interface UserExtInfo {
  blockList: number[]
  uncheckedMediaCount?: number
  /** Whether the cloud album takes in what the user posts from a game console. */
  isSyncT?: Flag
  /** What the user plays as in Genshin; 0 or nothing where it isn't said. */
  gameUid?: string
  worldLevel?: number
  gameServer?: number
}

/** The reply to a sign-in or to a refresh by token. */
export interface WebAuthUser {
  user: SignedInUser
  token?: string
  extInfo?: Partial<UserExtInfo>
}

export interface OnlineState {
  userId?: number
  userOnlineDevice?: number
  userOnlineState?: number
}

/** A digital medal that a user wears. */
export interface WornPoap {
  poapId?: number | string
  poapName?: string
  poapImageUrl?: string
}

/** A user as others see them on a card. */
export interface UserProfile extends UserBrief, UserAuditValues, AnimalPassport {
  /** The public number. */
  dNo?: number | string
  sex?: number
  city?: string
  province?: string
  sign?: string
  backgroundUrl?: string
  /** -2 marks a closed account. */
  status?: number
  bot?: Flag
  /** Certification: 0 none. */
  authType?: number
  authDesc?: string
  userOnlineState?: number
  userOnlineDevice?: number
  steamId?: string
  enableSteamId?: Flag
  /** Times in milliseconds. */
  playingGameVO?: { gameName: string; iconUrl?: string; totalTime?: number; alreadyTime?: number } | null
}
