import { expect, test } from 'vitest'
import { ISLAND_JOIN_AUTH_TYPE as WAY } from '@/core/constants'
import { ruleToStore, type Rules } from './rule'

const entry = { joinType: WAY.QUESTION_ANSWER, question: '暗号', answer: '山' }
const loaded: Rules = {
  joinType: WAY.QUESTION_ANSWER,
  configList: [entry],
  joinIslandExt: { channelId: 3, passNum: 0, notifyType: 2, totalNum: 0 },
}
const edited = { ...entry, question: '新暗号' }
const closed = { ...loaded, joinType: WAY.NOBODY_JOIN }
const toChannel = (channelId: number): Rules => ({
  ...loaded,
  joinIslandExt: { ...loaded.joinIslandExt, channelId },
})

test.each([
  [
    'a question where its way to join still holds',
    loaded,
    edited,
    loaded,
    [WAY.QUESTION_ANSWER, '新暗号', 3],
  ],
  ['no question into an island that was closed meanwhile', loaded, edited, closed, undefined],
  ['a channel alone, which opens nothing', toChannel(5), entry, closed, [WAY.NOBODY_JOIN, undefined, 5]],
  [
    'a way to join, with the channel of the other manager',
    closed,
    entry,
    toChannel(7),
    [WAY.NOBODY_JOIN, undefined, 7],
  ],
])('stores %s', (_, rules, question, now, wanted) => {
  const own =
    rules.joinType === question.joinType ? question : { joinType: rules.joinType, question: '', answer: '' }
  const rule = ruleToStore(loaded, rules, own, now)
  expect(rule && [rule.joinType, rule.questionList?.[0]?.question, rule.joinIslandExt.channelId]).toEqual(
    wanted,
  )
})
