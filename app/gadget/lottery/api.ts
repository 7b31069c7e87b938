import { parseField } from '@/core/requests/records'
import type { RequestOptions } from '@/core/requests/http'
import { newRow, once, removal } from '@/core/requests/outcome'
import type { Needs } from '@/core/requests/records'
import type { Flag, Id } from '@/core/types'
import { isOwn, QUIET, WHOLE_LIST, type Cursor, type CursorPage } from '../runtime/api'
import { apiRequest, goApiRequest, path } from '../runtime/requests'
import { ownUid } from '../runtime/store'

declare module '../runtime/bus' {
  interface PageEvents {
    /** A lottery was deleted in its own view. */
    EVENTBUS_REMOVE_LOTTERY_ITEM: [lottery: { id: Id }]
  }
}

type InIsland = { islandId: Id }
type OneLottery = { lotteryId: Id }

/** Who may join, and how tickets are earned; with HIGH friends who join through a member's link bring more. */
export const LOTTERY_TYPE = { NORMAL: 1, IDGROUP: 2, MIN_LEVEL: 3, HIGH: 4 } as const
export const LOTTERY_STATUS = { OPEN: 1, DRAWN: 2, DRAWING: 3, FAILED: -2 } as const
/** What a ticket was given for. */
export const TICKET_TYPE = { JOINING: 1, FRIEND: 2, IDGROUP: 3 } as const

export interface LotteryWinner {
  uid: number
  nickName: string
  avatarUrl: string
  /** A suspected fake account. */
  risk?: Flag
  /** Where the prize goes; for the publisher only. */
  awardMark?: string
}

export interface LotteryReward {
  id?: number
  /** 1 is the first prize. */
  rank: number
  name: string
  amount: number | string
  /** How many winners it has, and the first of them. */
  drawnCount?: number
  userInfoList?: LotteryWinner[] | null
}

/** What lists tell of a lottery. */
export interface LotterySummary {
  id: number
  /** The same as text, which is exact. */
  ids?: string
  islandId: number
  uid: number
  nickName: string
  avatarUrl: string
  rewardList: LotteryReward[]
  /** A `LOTTERY_METHOD` value. */
  type: number
  expireTime?: number
  maxJoinerAmount?: number
  /** When it is drawn although too few have joined. */
  lastExpireTime?: number
  countCurrentJoiner: number
  /** A `LOTTERY_STATUS` value. */
  status: number
}

export interface Lottery extends LotterySummary {
  content?: string
  /** JSON text of a list of addresses. */
  imageUrls?: string | null
  /** A `LOTTERY_TYPE` value. */
  mode: number
  roleIdStr?: string
  lowestLevel?: number | string
  /** JSON text of a list of identity groups with the tickets that they bring. */
  rolesTicketConfig?: string | null
  isPrivate?: Flag
  /** Share links say who shares, as they do with the mode HIGH. */
  isHelp?: Flag
  /** Winners write down where the prize goes. */
  needCollect: Flag
  collectDesc?: string
  isPoint: Flag
  points?: number
  joined: Flag
  ticketCount?: number
  /** The prize that the user has won. */
  wonRank?: number
  hasMark?: Flag
  awardMark?: string
  winnerList?: unknown[] | null
  joinedUserList?: { uid: number; avatarUrl: string }[] | null
}

export interface LotteryDetail {
  lottery: Lottery
  island?: { id: number; uid: number; title: string; coverUrl?: string }
  /** The user's own membership in the island. */
  member?: { uid: number; level?: number; roles?: { id: Id }[] | null } | null
}

export interface LotteryTicket {
  /** A `TICKET_TYPE` value. */
  type: number
  /** The friend or the identity group that brought it. */
  title?: string
  count?: number
  createTime: number
  risk?: Flag
}

export interface TicketRankEntry {
  id: number
  uid: number
  nickName: string
  avatarUrl: string
  risk?: Flag
  count?: number
}

const SUMMARIES = { needs: { list: [{ id: 0, rewardList: [] }] as [Needs<LotterySummary>] } }
export const listIslandLotteries = ({ islandId, context, size }: InIsland & Cursor) =>
  apiRequest.post<CursorPage<LotterySummary>>(
    path`/islandGadget/${islandId}/lotteries`,
    { context, size },
    SUMMARIES,
  )
/** Those that one user has published. */
export const listPublishedLotteries = ({ islandId, ...fields }: InIsland & Cursor & { otherUid: Id }) =>
  apiRequest.post<CursorPage<LotterySummary>>(path`/islandGadget/${islandId}/lotteries`, fields, SUMMARIES)
/** With type 1 only those that the user has won. */
export const listJoinedLotteries = ({
  islandId,
  ...fields
}: InIsland & Cursor & { otherUid: Id; type: 0 | 1 }) =>
  apiRequest.post<CursorPage<LotterySummary>>(
    path`/islandGadget/${islandId}/listIslandLotteryUserJoined`,
    fields,
    SUMMARIES,
  )

export const getLottery = (
  { lotteryId, otherUid }: OneLottery & { otherUid?: Id },
  options?: RequestOptions,
) =>
  apiRequest.post<LotteryDetail>(
    path`/island/v4/lotteries/${lotteryId}`,
    { otherUid },
    { ...options, needs: { lottery: { id: 0, rewardList: [] } } },
  )
export const joinLottery = ({ lotteryId, ...fields }: OneLottery & { sharedUid?: Id; rid: string }) =>
  apiRequest.post<{ lottery: Lottery }>(path`/island/v4/lotteries/${lotteryId}/join`, fields)
export const deleteLottery = /* @__PURE__ */ removal(
  ({ lotteryId }: InIsland & OneLottery, options) =>
    apiRequest.post(path`/islandGadget/lotteries/${lotteryId}/delete`, {}, options),
  (lottery) => getLottery(lottery, QUIET),
  ({ islandId }) => listIslandLotteries({ islandId }),
)
export const updateLottery = ({
  lotteryId,
  ...fields
}: OneLottery & { content: string; imageUrls: string }) =>
  apiRequest.post(path`/island/v4/lotteries/${lotteryId}/update`, fields)

const ALL_TICKETS = 10_000
export const listMyLotteryTickets = ({ lotteryId }: OneLottery) =>
  apiRequest.post<{ list: LotteryTicket[] }>(
    path`/island/v4/lotteries/${lotteryId}/user/tickets`,
    {
      lotteryId,
      size: ALL_TICKETS,
    },
    WHOLE_LIST,
  )
export const listUserTickets = ({ lotteryId, size = 15, ...fields }: OneLottery & Cursor & { userId: Id }) =>
  apiRequest.post<CursorPage<LotteryTicket>>(path`/island/v4/lotteries/${lotteryId}/tickets/rank`, {
    size,
    ...fields,
  })
export const listTicketCountRank = ({
  lotteryId,
  page,
  size = 15,
}: OneLottery & { page: number; size?: number }) =>
  apiRequest.post<{ list: TicketRankEntry[]; page: { count: number; size: number; p: number } }>(
    path`/island/v4/lotteries/${lotteryId}/tickets/lotteryCountRank`,
    { page, size },
    { needs: { list: [], page: { count: 0 } } },
  )

export const listRankWinners = ({ lotteryId, wonRank, ...cursor }: OneLottery & Cursor & { wonRank: Id }) =>
  apiRequest.post<CursorPage<LotteryWinner>>(
    path`/island/v4/lotteries/${lotteryId}/ranks/${wonRank}/users`,
    cursor,
  )
/** The winner's own word on where the prize goes. */
export const addAwardMark = ({ lotteryId, ...fields }: OneLottery & { awardMark: string }) =>
  apiRequest.post(path`/island/v4/lotteries/${lotteryId}/add/award/mark`, fields)
export const exportLotteryAwards = (fields: OneLottery) =>
  goApiRequest.post<{ excelUrl?: string } | null>('/g/v1/island/lottery/history/export', fields)

export type NewLottery = {
  islandId: Id
  content: string
  imageUrls: string
  /** JSON text of the prizes. */
  rewardJson: string
  type: number
  expireTime?: number
  maxJoinerAmount?: string
  lastExpireTime?: number
  isPrivate: Flag
  isHelp?: Flag
  mode: number
  roleIdStr?: string
  rolesTicketConfig?: string
  lowestLevel?: number
  needCollect: Flag
  collectDesc?: string
  isPoint: Flag
  points?: string
}

const rewardsIn = (rewards: Pick<LotteryReward, 'name' | 'amount'>[]) =>
  rewards.map(({ name, amount }) => `${amount} ${name}`).join()
export const createLottery = /* @__PURE__ */ once(
  ({ islandId, ...fields }: NewLottery) =>
    apiRequest.post<{ lottery: Lottery }>(path`/island/v4/islands/${islandId}/lotteries/create`, fields),
  ({ islandId, type, expireTime, rewardJson }) =>
    newRow({
      async read(size) {
        const { list } = await listPublishedLotteries({ islandId, otherUid: ownUid(), size })
        return list.filter(isOwn).map((lottery) => ({ ...lottery, rewards: rewardsIn(lottery.rewardList) }))
      },
      shown: { type, expireTime, rewards: rewardsIn(parseField<LotteryReward[]>(rewardJson, [])) },
      replyOf: ({ id, ids = id }) => getLottery({ lotteryId: ids }),
    }),
)
export const getLotteryCreatePermission = ({ islandId }: InIsland) =>
  apiRequest.post<{ hasPermission: Flag }>(path`/island/v4/islands/${islandId}/lotteries/create/permission`)

/** Which identity groups may start lotteries. */
export const getLotteryConfig = ({ islandId }: InIsland) =>
  apiRequest.post<{ config: { roleIdList?: number[]; isOpen?: Flag } }>(
    path`/island/v4/islands/${islandId}/lotteries/config`,
    {},
    { needs: { config: {} } },
  )
export const updateLotteryConfig = ({
  islandId,
  ...fields
}: InIsland & { roleIdStr: string; isOpen: Flag }) =>
  apiRequest.post(path`/island/v4/islands/${islandId}/lotteries/config/update`, fields)
