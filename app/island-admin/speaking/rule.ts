import { parseField } from '@/core/requests/records'
import { changedSince, listChangedSince } from '@/core/requests/edits'
import type { SpeakRule } from '@/core/types'

const LISTS = ['shieldingWord', 'memberList', 'identityGroup'] as const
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

/** The user's changes laid over what the rule is by now; of its lists, single words, members and roles. */
export function ruleOver(
  before: Partial<SpeakRule>,
  changes: Partial<SpeakRule>,
  now: Partial<SpeakRule>,
): Partial<SpeakRule> {
  const merged = LISTS.filter((name) => name in changes).map((name) => {
    const [first, edited, last] = [before, changes, now].map((rule) =>
      parseField<unknown[]>(toRule(toForm(rule))[name], []),
    )
    return [name, JSON.stringify(listChangedSince(first!, edited!, last!))]
  })
  return { ...changedSince(before, changes, now), ...Object.fromEntries(merged) }
}

export const limitsAnything = (form: SpeakForm) => FLAGS.some((flag) => form[flag])
