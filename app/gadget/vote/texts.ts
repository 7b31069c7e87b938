import { escapeMarkup } from '@/core/utils/escape-markup'
import { showPopupNotice } from '../kit'
import { formatMS } from '../runtime/utils/times'
import { JOIN_MODE, VOTE_STATUS, type Vote, type VoteSummary } from './api'
import { hasResult } from './rights'

/** How long a vote still runs, or how it ended. While the service counts there is nothing to say. */
export function statusText({ status, expireTime }: VoteSummary, now: number): string {
  if (status === VOTE_STATUS.DELETED) return '已经删除'
  if (status === VOTE_STATUS.OPEN && expireTime > now) return `距离结束还有：${formatMS(expireTime - now)}`
  return status === VOTE_STATUS.OPEN || status === VOTE_STATUS.ENDED ? '已结束' : ''
}

export const isOver = ({ status, expireTime }: VoteSummary, now: number): boolean =>
  status === VOTE_STATUS.ENDED || (status === VOTE_STATUS.OPEN && expireTime <= now)

/** What a vote that is limited to identity groups says of them. */
export const groupLimit = ({ joinMode, roleIdStr, joinerVisible }: VoteSummary): string => {
  if (joinMode !== JOIN_MODE.IDGROUP || !roleIdStr) return ''
  return joinerVisible ? '特定身份组参与和查看' : '特定身份组参与'
}

const groupsText = ({ roleTitleList }: VoteSummary): string =>
  `仅限以下身份组成员参与：${roleTitleList?.join('、') ?? ''}`

export const showGroups = (vote: VoteSummary): void =>
  showPopupNotice({ title: groupLimit(vote), content: escapeMarkup(groupsText(vote)) })

/** Why the user may not take part in a vote that is open to others. */
export function refusalOf(vote: Vote): string {
  if (vote.canJoin || hasResult(vote)) return ''
  if (groupLimit(vote)) return groupsText(vote)
  return vote.joinMode === JOIN_MODE.MIN_LEVEL ? `仅限${vote.lowestLevel}级以上成员参与` : '仅限群成员参与'
}

/** What people read who meet the vote elsewhere. */
export const shareText = ({ topic, optionList }: Pick<Vote, 'topic' | 'optionList'>): string =>
  [topic, ...optionList.map(({ id, content }) => `${id}.${content}`)].join('\r\n')
