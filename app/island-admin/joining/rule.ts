import { ISLAND_JOIN_AUTH_TYPE, ISLAND_QUESTION_DESC_TYPE } from '@/core/constants'

const { APPLY_JOIN, QUESTION_ANSWER } = ISLAND_JOIN_AUTH_TYPE
const NOTIFY = { NOBODY: 1, CHANNEL: 2 }

/** The question of one way to join. */
export interface Entry {
  joinType: number
  question: string
  answer: string
}
export interface Rules {
  joinType: number
  configList: Entry[]
  joinIslandExt: { channelId: number; passNum: number; notifyType: number; totalNum: number }
}

const blankEntry = (joinType: number): Entry => ({
  joinType,
  question: '',
  answer: joinType === APPLY_JOIN ? ISLAND_QUESTION_DESC_TYPE.TEXT : '',
})
export const entryOf = ({ configList }: Rules, joinType: number): Entry =>
  configList.find((entry) => entry.joinType === joinType) ?? blankEntry(joinType)

export function isEdited(entry: Entry, stored: Rules): boolean {
  const { question, answer } = entryOf(stored, entry.joinType)
  return entry.question !== question || entry.answer !== answer
}

/**
 * What to store: the user's changes since `loaded`, laid over what holds by now. A rule takes a question only for its
 * own way to join, so there is none when another manager has chosen another way for the one that the user edited.
 */
export function ruleToStore(loaded: Rules, edited: Rules, entry: Entry, now: Rules) {
  const joinType = edited.joinType === loaded.joinType ? now.joinType : edited.joinType
  const hasQuestion = isEdited(entry, loaded)
  if (hasQuestion && joinType !== entry.joinType) return undefined
  const ownExt = Object.entries(edited.joinIslandExt).filter(
    ([name, value]) => value !== loaded.joinIslandExt[name as keyof Rules['joinIslandExt']],
  )
  const ext = { ...now.joinIslandExt, ...Object.fromEntries(ownExt) }
  const { question, answer } = hasQuestion ? entry : entryOf(now, joinType)
  const asks = joinType === APPLY_JOIN || joinType === QUESTION_ANSWER
  return {
    joinIslandExt: { ...ext, notifyType: ext.channelId ? NOTIFY.CHANNEL : NOTIFY.NOBODY },
    joinType,
    questionList: asks ? [{ question, answerList: [{ content: answer, correct: true }] }] : undefined,
  }
}
