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

function listIn<T>(text: string | undefined): T[] {
  try {
    const list: unknown = JSON.parse(text || '[]')
    return Array.isArray(list) ? (list as T[]) : []
  } catch {
    return []
  }
}

export const toForm = (rule: Partial<SpeakRule>): SpeakForm => ({
  ...Object.fromEntries(
    FLAGS.filter((flag) => typeof rule[flag] === 'number').map((flag) => [flag, rule[flag] !== 0]),
  ),
  shieldingWord: listIn<string>(rule.shieldingWord).join('\n'),
  memberList: listIn<number>(rule.memberList).map(Number),
  identityGroup: listIn<number>(rule.identityGroup).map(Number),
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
