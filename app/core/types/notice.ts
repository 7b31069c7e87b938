import type { Flag } from './user'

/** An entry of the interaction notices. */
export interface InteractionNotice {
  type: number
  title?: string
  fromUid: number
  fromNickName: string
  fromAvatarUrl: string
  fromIslandId?: number
  usingNftAvatar?: Flag
  content?: string
  imageUrl?: string
  relatedContent?: string
  /** Milliseconds. */
  createTime: number
  /** App links. */
  schemeUrl?: string
  jumpUrl?: string
  /** The join application of a notice of type 8. */
  relatedId?: number
  /** `relationship` 1 marks somebody whom the user follows. */
  extInfo?: { status?: number; relationship?: number; islandId?: number }
}

/** An application to join an island. */
export interface JoinApply {
  id: number
  islandId: number
  islandTitle?: string
  nickName: string
  avatarUrl: string
  usingNftAvatar?: Flag
  reason?: string
  resourceJson?: string
  lastUpdateTime?: number
  /** 1 waiting, 2 accepted, -1 refused. */
  status: number
  operator?: number
  operatorNickName?: string
  operatorAuditNickName?: string | null
}
