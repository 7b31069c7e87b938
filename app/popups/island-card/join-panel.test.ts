import { expect, test } from 'vitest'
import { checkAnswer, readJoinConfig } from './join-panel'

test.each([
  [128, '好'.repeat(128), undefined],
  [128, 'a'.repeat(256), undefined],
  [128, 'a'.repeat(257), '答案长度不能大于256个英文字符或128个汉字'],
  [16, '好'.repeat(17), '答案长度不能大于32个英文字符或16个汉字'],
  [16, ' \n ', '答案不能为空'],
])('an answer of at most %i characters: %s', (maxCount, text, complaint) => {
  expect(checkAnswer(text, maxCount)).toBe(complaint)
})

test.each([
  [2, '2', { upload: 'picture', title: '请根据问题，上传图片，审批后加入' }],
  [2, '5', { needsCamera: true, title: '请根据问题，拍摄视频，审批后加入' }],
  [2, '9', { upload: undefined, title: '' }],
  // Only applications have an answer kind: here the text is an answer.
  [5, '2', { upload: undefined, answerKind: undefined, maxCount: 16 }],
  [6, '4', { needsCamera: false, isTest: true }],
])('join type %i with "%s" as its first answer', (joinType, content, asked) => {
  const questionList = [{ question: '为什么来？', answerList: [{ content }] }]
  expect(readJoinConfig({ joinType, questionList })).toMatchObject(asked)
})
