import type { Flag, Id } from './user'

/** The settings of an island's points currency. */
export interface PointsConfig {
  islandId: Id
  pointName: string
  /** 1 while the system is open. */
  open: number
  botInIsland?: boolean
  /** Where the bot answers. */
  cmdChannelId?: Id
  tfFeePercent: number | string
  siKeyword: string
  siPoint: number | string
  siFirstPoint: number | string
  siKeepDays: number | string
  siKeepPoint: number | string
  ivPoint: number | string
  ivMultiUsers: number | string
  ivMultiPoint: number | string
  queryKeyword: string
  attr: {
    enabledSignIn?: Flag
    enabledSignInKeep?: Flag
    enabledInvite?: Flag
    enabledInviteMulti?: Flag
    enabledQueryPoints?: Flag
    enabledTransfer?: Flag
    enabledPublicView?: Flag
  }
}

/** An island's points pool. */
export interface PointsInfo {
  totalPoint: number
  remainingPoint: number
  distributedPoint: number
  /** Percentage text with its sign. */
  distributedRatio: string
}

export interface PointsBase {
  /** Null where the system was never opened. */
  pointsConfig: PointsConfig | null
  pointsInfo: PointsInfo | null
}

/** A member's points, for viewers who may see them. */
export interface PointsAccount {
  avatar: string
  nickname: string
  color?: string
  /** A suspected fake account. */
  risk?: Flag
  balance?: number
  /** The viewer may change this member's points. */
  admin?: Flag
}

/** What has moved points. */
export interface PointsBill {
  transTime: string
  /** 1 for what came in, 2 for what went out. */
  direction?: number
  amount: number | string
  /** Why the points moved: a `BIZ_TYPE` value. */
  bizType: number
  /** JSON text of `BillDetails`; of some types plain text. */
  desc?: string | null
  /** In the island's flow only. */
  account?: { uid: number; avatar: string; nickname: string; risk?: Flag }
}
