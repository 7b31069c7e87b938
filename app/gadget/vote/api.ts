import type { RequestOptions } from '@/core/requests/http'
import { newRow, once, removal } from '@/core/requests/outcome'
import type { Flag, Id } from '@/core/types'
import { isOwn, QUIET, type Cursor, type CursorPage } from '../runtime/api'
import { apiRequest, path } from '../runtime/requests'
import { ownUid } from '../runtime/store'

type InIsland = { islandId: Id }
type OneVote = { voteId: Id }

export const SHOW_MODE_TYPE = { TEXT: 1, IMAGE_TEXT: 2 } as const
/** YES hides from everybody who has voted for what. */
export const ANONYMOUS_TYPE = { NO: 0, YES: 1 } as const
/** Who may vote: every member, chosen identity groups, or members from a level on. */
export const JOIN_MODE = { NORMAL: 1, IDGROUP: 2, MIN_LEVEL: 3 } as const
export const VOTE_STATUS = { OPEN: 1, ENDED: 2, COUNTING: 3, DELETED: -1 } as const

/** What lists tell of a vote. */
export interface VoteSummary {
  id: number
  islandId: number
  uid: number
  nickName: string
  avatarUrl: string
  topic: string
  joinMode: number
  /** The identity groups that may vote; empty when it is not limited to any. */
  roleIdStr?: string
  roleTitleList?: string[]
  /** Only those groups and the publisher see the vote. */
  joinerVisible?: Flag
  lowestLevel?: number | string
  expireTime: number
  /** A `VOTE_STATUS` value. */
  status: number
  /** In lists: the user may see it. */
  visible?: Flag
}

export interface VoteOption {
  id: number
  content: string
  image?: string
  countSelect: number
  /** The user's own choice. */
  selected: Flag
}

export interface Vote extends VoteSummary {
  /** A `SHOW_MODE_TYPE` value. */
  mode: number
  optionList: VoteOption[]
  maxSelect: number
  anonymous: number
  joined: Flag
  canJoin: Flag
}

export interface VoteDetail {
  vote: Vote
  island?: { id: number; uid: number; title: string }
}

export interface Voter {
  avatarUrl: string
  nickName: string
}

export const listIslandVotes = ({ islandId, context, size }: InIsland & Cursor) =>
  apiRequest.post<CursorPage<VoteSummary>>(path`/island/v4/islands/${islandId}/votes`, { context, size })
export const listJoinedVotes = ({ islandId, ...fields }: InIsland & Cursor & { otherUid: Id }) =>
  apiRequest.post<CursorPage<VoteSummary>>(path`/island/v4/islands/${islandId}/votes/user/joined`, fields)
/** Those that one user has published. */
export const listPublishedVotes = ({ islandId, ...fields }: InIsland & Cursor & { otherUid: Id }) =>
  apiRequest.post<CursorPage<VoteSummary>>(path`/island/v4/islands/${islandId}/votes`, fields)

export const getVote = ({ voteId }: OneVote, options?: RequestOptions) =>
  apiRequest.post<VoteDetail>(
    path`/island/v4/votes/${voteId}`,
    {},
    { ...options, needs: { vote: { id: 0, optionList: [{ id: 0 }] } } },
  )
export const joinVote = ({ voteId, ...fields }: OneVote & { selectOptionJson: string }) =>
  apiRequest.post(path`/island/v4/votes/${voteId}/join`, fields)
export const deleteVote = /* @__PURE__ */ removal(
  ({ voteId }: InIsland & OneVote, options) =>
    apiRequest.post(path`/islandGadget/votes/${voteId}/delete`, {}, options),
  async (given) => (await getVote(given, QUIET)).vote.status !== VOTE_STATUS.DELETED,
  ({ islandId }) => listIslandVotes({ islandId }),
)
export const listOptionVoters = ({
  voteId,
  optionId,
  size = 10,
  ...cursor
}: OneVote & Cursor & { optionId: Id }) =>
  apiRequest.post<CursorPage<Voter>>(path`/island/v4/votes/${voteId}/options/${optionId}/users`, {
    size,
    ...cursor,
  })

export interface NewVote {
  islandId: Id
  topic: string
  mode: number
  anonymous: number
  /** JSON text of the options. */
  optionJson: string
  maxSelect: number
  expireTime: number
  joinMode: number
  roleIdStr?: string
  joinerVisible?: Flag
  lowestLevel?: number | string
}

export const createVote = /* @__PURE__ */ once(
  (fields: NewVote) =>
    apiRequest.post<{ vote: Vote }>(path`/island/v4/islands/${fields.islandId}/votes/create`, { ...fields }),
  ({ islandId, topic, expireTime, joinMode }) =>
    newRow({
      read: async (size) =>
        (await listPublishedVotes({ islandId, otherUid: ownUid(), size })).list.filter(isOwn),
      shown: { topic, expireTime, joinMode },
      replyOf: ({ id }) => getVote({ voteId: id }),
    }),
)
export const getVoteCreatePermission = ({ islandId }: InIsland) =>
  apiRequest.post<{ hasPermission: Flag }>(path`/island/v4/islands/${islandId}/votes/create/permission`)

/** Which identity groups may start votes. */
export const getVoteConfig = ({ islandId }: InIsland) =>
  apiRequest.post<{ config: { roleIdList?: number[]; isOpen?: Flag } }>(
    path`/island/v4/islands/${islandId}/votes/config`,
    {},
    { needs: { config: {} } },
  )
export const updateVoteConfig = ({ islandId, ...fields }: InIsland & { roleIdStr: string; isOpen: Flag }) =>
  apiRequest.post(path`/island/v4/islands/${islandId}/votes/config/update`, fields)
