/** What every record of a person has in common. */
export interface UserBrief {
  uid: number
  nickName: string
  avatarUrl: string
  /** Whether the picture is a digital medal avatar. */
  usingNftAvatar?: number | boolean
}

/** Values that its owner sees before they are approved. */
export interface UserAuditValues {
  auditNickName?: string
  auditAvatarUrl?: string
  auditSign?: string
  auditBackgroundUrl?: string
}

/** The `user` of a sign-in reply, or the signed-out user with uid 0. */
export interface SignedInUser extends UserBrief, UserAuditValues {
  mobile?: string
  steamId?: string
  sign?: string
  backgroundUrl?: string
  userOnlineDevice?: number
  userOnlineState?: number
  /** The values as the service approved them. */
  prevNickName?: string
  prevAvatarUrl?: string
}

export interface UserExtInfo {
  blockList: number[]
  uncheckedMediaCount?: number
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
