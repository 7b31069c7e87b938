import { JOIN } from './codes'
import type { Island, Question } from './types'
import { perWorld, type World } from './world'

export interface JoinRules {
  /** The settings of each way to join that has had some, by its type. */
  entries: Map<number, Question>
  /** The questions of the test. */
  bank: Question[]
  ext: { channelId: number; passNum: number; notifyType: number }
}

const known = perWorld(() => new Map<number, JoinRules>())

/** How many answers have to be right unless a manager says otherwise. */
export const usualPassNum = (questions: Question[]) => Math.ceil(questions.length * 0.6)

export function joinRulesOf(world: World, island: Island): JoinRules {
  const found = known(world).get(island.id)
  if (found) return found
  const isTest = island.joinAuth === JOIN.test
  const [question] = island.questions
  const bank = isTest ? island.questions : []
  const rules: JoinRules = {
    entries: new Map(question && !isTest ? [[island.joinAuth, question]] : []),
    bank,
    ext: { channelId: 0, passNum: usualPassNum(bank), notifyType: 1 },
  }
  known(world).set(island.id, rules)
  return rules
}
