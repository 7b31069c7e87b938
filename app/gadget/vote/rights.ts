import { isOwn, type Viewer } from '../runtime/viewer'
import { ANONYMOUS_TYPE, SHOW_MODE_TYPE, VOTE_STATUS, type Vote, type VoteDetail } from './api'

export const mayDelete = ({ vote, island }: VoteDetail, viewer: Viewer): boolean =>
  isOwn(viewer, vote) || isOwn(viewer, island)

export const mayVote = ({ canJoin, joined, status }: Vote): boolean =>
  Boolean(canJoin) && !joined && status === VOTE_STATUS.OPEN

/** Whether there is nothing left to choose for the user. */
export const hasResult = ({ joined, status }: Vote): boolean => Boolean(joined) || status !== VOTE_STATUS.OPEN
/** Whoever may not vote sees the counts of a text vote, and of a picture vote that is for identity groups. */
export const seesCounts = (vote: Vote): boolean =>
  hasResult(vote) || (!vote.canJoin && (vote.mode === SHOW_MODE_TYPE.TEXT || Boolean(vote.roleIdStr)))
/** Whether the user sees who has voted for what. */
export const seesVoters = (vote: Vote): boolean => seesCounts(vote) && vote.anonymous === ANONYMOUS_TYPE.NO
