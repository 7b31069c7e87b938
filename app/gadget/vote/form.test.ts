import { expect, test } from 'vitest'
import { complaintOf, newForm, newOption, requestOf, type VoteForm } from './form'

const options = ['甲', '乙'].map((content) => ({ ...newOption(), content, image: 'https://a.example/1.png' }))
const whole = (changes: Partial<VoteForm> = {}): VoteForm => ({
  ...newForm(),
  topic: '去留',
  options,
  ...changes,
})

test.each<[string | undefined, Partial<VoteForm>]>([
  [undefined, {}],
  ['投票选项不能为空', { topic: '', options: [...options, newOption()] }],
  ['最多可选不能超过投票选项总数', { topic: '', maxSelect: 3 }],
  ['投票主题不能为空', { topic: '', expireTime: 0 }],
  ['请设置结束时间', { expireTime: 0 }],
  ['结束时间必须大于当前时间', { expireTime: 1 }],
  ['选项图片不能为空', { mode: 2, options: [...options, { ...newOption(), content: '丙' }] }],
])('%s', (complaint, changes) => expect(complaintOf(whole(changes))?.message).toBe(complaint))

test.each<[string, Partial<VoteForm>, object]>([
  ['everybody may vote', {}, { joinMode: 1 }],
  [
    'groups that are switched off limit nothing',
    { groups: { open: false, visible: true, values: [7] } },
    { joinMode: 1 },
  ],
  [
    'groups may keep the vote to themselves',
    { groups: { open: true, visible: true, values: [7, 9] } },
    { joinMode: 2, roleIdStr: '7,9', joinerVisible: 1 },
  ],
  ['a level is a limit of its own', { lowestLevel: 12 }, { joinMode: 3, lowestLevel: 12 }],
])('%s', (_, changes, expected) => {
  const { optionJson, joinMode, roleIdStr, joinerVisible, lowestLevel } = requestOf(whole(changes), '1', [])
  expect({ joinMode, roleIdStr, joinerVisible, lowestLevel }).toEqual(expected)
  // Pictures from before the vote became one of texts stay at home.
  expect(optionJson).toBe('[{"id":1,"content":"甲"},{"id":2,"content":"乙"}]')
})
