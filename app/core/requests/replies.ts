import type { ClientConfig, CursorList, InviteInfo, MemberCounter, TokenList } from '../api'
import type {
  ChannelSortConfig,
  ChatMessage,
  Flag,
  Island,
  IslandMember,
  JoinApply,
  MemberFigures,
  PointsAccount,
  PointsBase,
  PointsBill,
  Role,
  SocialCard,
  UserBrief,
  UserProfile,
  WebAuthUser,
} from '../types'

/** Leave to store one file; its fields travel with the file. */
export interface UploadPolicy {
  /** Where the file is posted to. */
  host: string
  /** In seconds since the epoch. */
  expire: number
  [field: string]: string | number
}

/** A group of an island's channels in its order; those outside every group stand in one with the id 0. */
export interface SortedGroup {
  id: number
  title: string
  channelList: { id: number; title: string; type: number }[]
}

export interface PunishedMember extends UserBrief {
  islandId: number
  /** 0 or missing when it has no end. */
  expireTime?: number
}

export interface Punishment {
  id: number
  /** An `ISLAND_PUNISH_TYPE` value. */
  type: number
  reason?: string
  createTime: number
}

/** What the service answers where both the client and its pages ask; the local service is held to it as well. */
export interface Replies {
  'GET /api/kivo/client/configs': ClientConfig
  '/api/oss/fetchUploadSign': UploadPolicy
  /** An earlier upload of the same bytes; `status` -1 means that the file was refused. */
  '/api/oss/file/history': { hasRecord?: boolean; status?: number; resourceUrl?: string }
  '/minappV2/getUserInfoByToken': {
    /** Missing when the token is no longer valid. */
    webAuthUser?: WebAuthUser
  }
  '/user/{uid}': { user: UserProfile; extInfo?: MemberFigures }
  '/user/blacklist': { list: UserBrief[] }
  '/message/sendV2': { chatMsg: ChatMessage }

  '/island/info': { island: Island; isMember: boolean; groupList?: SortedGroup[] }
  '/island/listBothJoinedIsland': { list: Island[] }
  '/island/v3/islands/{islandId}': {
    island: Island
    isMember: boolean
    /** The user's own membership, permission value and points. */
    member?: IslandMember | null
    permission?: string
    point?: number
    hasSubscriptionPack: boolean
    isGiftsOpen?: Flag
    config?: { sortConfig?: ChannelSortConfig }
    /** The island's broker topic is `topic` followed by `subTopic`. */
    subConfig?: { topic: string; subTopic: string }
  }
  '/island/v4/islands/{islandId}/join': {
    /** Present when the user is a member now. */
    member?: IslandMember
    /** Present when somebody has to review the application. */
    joinApply?: JoinApply
    island?: Island
    /** The outcome of a test; `pass` 0 means failed. */
    pass?: number | string
    correctNum?: number
    passNum?: number
  }
  '/g/v1/island/user/invite/info': { info: InviteInfo; inviteCode?: string; inviteQRCodeText?: string }
  '/g/v1/island/invite/setting/info': {
    /** An `INVITE_SWITCH_OP` value. */
    openStatus: number
    /** Who invited the user. */
    inviteByNickName?: string
    /** How long the user may still enter an invite code. */
    remainSubmitCodeSecond?: number
    /** What those earn who bring others to a paid activity. */
    rewardPercent?: number
  }

  '/g/v1/island/web/members': TokenList<IslandMember> & { counter?: MemberCounter }
  '/island/{islandId}/member/search': CursorList<IslandMember>
  '/island/v3/islands/{islandId}/roles': { list: Role[] }
  '/island/v4/islands/roles/edit': { list: Role[] }
  '/island/v3/islands/{islandId}/bans': CursorList<PunishedMember>
  '/island/v3/islands/{islandId}/punishments': CursorList<PunishedMember>
  '/island/v3/islands/{islandId}/members/{otherUid}/punishments': CursorList<Punishment>

  '/kivo/points/base-info': PointsBase
  '/kivo/points/account/info': PointsAccount | null
  '/kivo/points/account/bill/flow': CursorList<PointsBill>
  '/kivo/social-card/base-info': {
    /** Missing where the system was never opened. */
    config?: SocialCard | null
  }
}
