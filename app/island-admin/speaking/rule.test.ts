import { expect, it } from 'vitest'
import { toForm, toRule } from './rule'

it('brings a rule through the form and back, with one word a line', () => {
  const stored = {
    link: 1,
    shieldingWordState: 0,
    shieldingWord: '["a","b"]',
    memberList: '[7]',
    identityGroup: '[]',
  }
  const form = toForm(stored)
  expect(form).toEqual({
    link: true,
    shieldingWordState: false,
    shieldingWord: 'a\nb',
    memberList: [7],
    identityGroup: [],
  })
  expect(toRule(form)).toEqual(stored)
  expect(toRule({ ...form, shieldingWord: 'a\nb\n' }).shieldingWord).toBe('["a","b",""]')
  expect(toRule({ ...form, shieldingWord: '' }).shieldingWord).toBe('[]')
})
it('reads broken lists as empty ones', () => {
  expect(toForm({ shieldingWord: '[', memberList: '{}' })).toMatchObject({
    shieldingWord: '',
    memberList: [],
  })
})
