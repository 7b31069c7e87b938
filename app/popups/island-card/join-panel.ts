import { ISLAND_JOIN_AUTH_TYPE, ISLAND_QUESTION_DESC_TYPE } from '@/core/constants'
import type { JoinConfig } from '@/core/types'
import { strLen } from '@/core/utils/text'

const { APPLY_JOIN, QUESTION_ANSWER, PASS_TEST } = ISLAND_JOIN_AUTH_TYPE
const { TEXT, UPLOAD_IMAGE, UPLOAD_VIDEO, CAMERA_IMAGE, CAMERA_VIDEO } = ISLAND_QUESTION_DESC_TYPE

const APPLY_TITLES: Record<string, string> = {
  [TEXT]: '请回答问题，审批后加入',
  [UPLOAD_IMAGE]: '请根据问题，上传图片，审批后加入',
  [UPLOAD_VIDEO]: '请根据问题，上传视频，审批后加入',
  [CAMERA_IMAGE]: '请根据问题，拍摄图片，审批后加入',
  [CAMERA_VIDEO]: '请根据问题，拍摄视频，审批后加入',
}
const TITLES: Record<number, string> = {
  [QUESTION_ANSWER]: '请回答问题，正确即可加入',
  [PASS_TEST]: '请回答题目，成绩及格即可加入',
}

/** What the join panel asks for. */
export function readJoinConfig({ joinType, questionList = [] }: JoinConfig) {
  const [first] = questionList
  const isApply = joinType === APPLY_JOIN
  /** An `ISLAND_QUESTION_DESC_TYPE` value; only applications have one. */
  const answerKind = isApply ? first?.answerList?.[0]?.content : undefined
  return {
    isApply,
    isQuestion: joinType === QUESTION_ANSWER,
    isTest: joinType === PASS_TEST,
    answerKind,
    title: isApply ? (APPLY_TITLES[answerKind ?? ''] ?? '') : (TITLES[joinType] ?? ''),
    question: first?.question ?? '',
    needsCamera: answerKind === CAMERA_IMAGE || answerKind === CAMERA_VIDEO,
    upload: answerKind === UPLOAD_IMAGE ? 'picture' : answerKind === UPLOAD_VIDEO ? 'video' : undefined,
    /** In Chinese characters, which count twice. */
    maxCount: isApply ? 128 : 16,
  } as const
}

/** What is wrong with a written answer, or nothing. */
export function checkAnswer(text: string, maxCount: number): string | undefined {
  if (!text.trim()) return '答案不能为空'
  const limit = maxCount * 2
  return strLen(text) > limit ? `答案长度不能大于${limit}个英文字符或${maxCount}个汉字` : undefined
}
