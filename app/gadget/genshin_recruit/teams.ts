import { ApiError } from '@/core/requests/http'
import { showModal } from '../kit'
import { bus } from '../runtime/bus'
import { hideLoading, showLoading } from '../runtime/feedback'
import { user } from '../runtime/store'
import { piecesIn } from '../runtime/utils/addresses'
import { formatMS } from '../runtime/utils/times'
import {
  getGenshinRecruit,
  getRecentlyJoinedRecruit,
  RECRUIT_ALREADY_IN_TEAM,
  RECRUIT_STATUS,
  type GenshinRecruit,
} from './api'

/**
 * Sends a request that the service refuses to somebody who is in another team, and again when the user is ready to
 * leave that one. Gives false when they are not. The mask under which this runs makes way for the question.
 */
export async function orLeaveOther<T>(
  send: (force?: true) => Promise<T>,
  question: string,
): Promise<T | false> {
  try {
    return await send()
  } catch (error) {
    if (!(error instanceof ApiError) || error.status !== RECRUIT_ALREADY_IN_TEAM) throw error
  }
  hideLoading()
  const { confirm } = await showModal({ title: '提醒', content: question })
  if (!confirm) return false
  showLoading()
  const { recruitId } = await getRecentlyJoinedRecruit().catch(() => ({ recruitId: 0 }))
  const reply = await send(true)
  // The board shows the other team as it is without them.
  if (recruitId)
    void getGenshinRecruit({ recruitId }).then(
      ({ ysRecruit }) => bus.$emit('EVENT_UPDATE_RECRUIT', ysRecruit),
      () => {},
    )
  return reply
}

export const isOver = ({ status, expireTime }: GenshinRecruit, now: number): boolean =>
  status !== RECRUIT_STATUS.open || expireTime <= now

/** What is left of a team-up's time; "已" once it has none. */
export const timeLeft = (recruit: GenshinRecruit, now: number): string =>
  isOver(recruit, now) ? '已' : formatMS(recruit.expireTime - now)

export const labelsOf = ({ ysLabelArrayStr }: GenshinRecruit): string[] => piecesIn(ysLabelArrayStr)

/** Others have to know where and how far somebody plays. */
export const hasProfile = (): boolean => Boolean(user.extInfo.worldLevel && user.extInfo.gameUid)
