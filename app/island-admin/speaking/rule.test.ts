import { expect, it } from 'vitest'
import { ruleOver, toForm, toRule } from './rule'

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

it('keeps the words and people that another manager has added meanwhile', () => {
  const before = { link: 0, share: 0, shieldingWord: '["a","b"]', memberList: '[7]', identityGroup: '[]' }
  const changes = { link: 1, shieldingWord: '["b","c"]' }
  const now = { ...before, share: 1, shieldingWord: '["a","b","d"]', memberList: '[7,8]' }
  const expected = {
    link: 1,
    share: 1,
    shieldingWord: '["b","c","d"]',
    memberList: '[7,8]',
    identityGroup: '[]',
  }
  expect(ruleOver(before, changes, now)).toEqual(expected)
})
