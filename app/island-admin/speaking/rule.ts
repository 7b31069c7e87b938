import { parseField } from '@/core/requests/records'
import type { SpeakRule } from '@/core/types'

const FLAGS = ['link', 'share', 'twoDimensional', 'shieldingWordState'] as const

export interface SpeakForm {
  link?: boolean
  share?: boolean
  twoDimensional?: boolean
  shieldingWordState?: boolean
  /** One word a line. */
  shieldingWord: string
  memberList: number[]
  identityGroup: number[]
}

export const toForm = (rule: Partial<SpeakRule>): SpeakForm => ({
  ...Object.fromEntries(
    FLAGS.filter((flag) => typeof rule[flag] === 'number').map((flag) => [flag, rule[flag] !== 0]),
  ),
  shieldingWord: parseField<string[]>(rule.shieldingWord, []).join('\n'),
  memberList: parseField<number[]>(rule.memberList, []).map(Number),
  identityGroup: parseField<number[]>(rule.identityGroup, []).map(Number),
})

export const toRule = (form: SpeakForm): Partial<SpeakRule> => ({
  ...Object.fromEntries(
    FLAGS.filter((flag) => typeof form[flag] === 'boolean').map((flag) => [flag, form[flag] ? 1 : 0]),
  ),
  shieldingWord: JSON.stringify(form.shieldingWord ? form.shieldingWord.split('\n') : []),
  memberList: JSON.stringify(form.memberList),
  identityGroup: JSON.stringify(form.identityGroup),
})

export const limitsAnything = (form: SpeakForm) => FLAGS.some((flag) => form[flag])
