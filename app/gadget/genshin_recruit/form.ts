import { user } from '../runtime/store'
import { RECRUIT_KIND } from './api'

const HOUR = 3_600_000

/** A team-up as it is written; `memberCount` 0 stands for none chosen yet. */
export interface RecruitDraft {
  type: number
  worldLevel: number
  memberCount: number
  tagNameStr: string
  gameUid: string
  content: string
  expireTime: number
}

export const newDraft = (hours: number, type: number = RECRUIT_KIND.public): RecruitDraft => ({
  type,
  worldLevel: user.extInfo.worldLevel ?? 0,
  memberCount: 0,
  tagNameStr: '',
  gameUid: user.extInfo.gameUid ?? '',
  content: '',
  expireTime: Date.now() + hours * HOUR,
})

/** The service keeps whole seconds. */
export const requestOf = ({ tagNameStr, expireTime, ...fields }: RecruitDraft) => ({
  ...fields,
  ysLabelArrayStr: tagNameStr,
  expireTime: Math.floor(expireTime / 1000) * 1000,
})
