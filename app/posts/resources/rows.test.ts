import { expect, test } from 'vitest'
import { filterText, offeredGroups } from './rows'

test('the chosen values go out group by group, and no choice as no text', () => {
  const groups = offeredGroups({
    filterList: [
      { groupName: '来源', indexListKey: 'from', valueList: ['全部', '守钟人', '宝箱'] },
      { groupName: '等级', indexListKey: 'level', valueList: ['全部', '60', '62'] },
      { groupName: '空', indexListKey: 'none', valueList: ['全部'] },
    ],
  })
  expect(groups.map(({ valueList }) => valueList)).toEqual([['守钟人', '宝箱'], ['60', '62'], []])
  const chosen = new Map([
    ['level', ['62', '60']],
    ['from', []],
  ])
  expect(filterText(groups, chosen)).toBe('{"filters":[{"indexListKey":"level","values":["62","60"]}]}')
  expect(filterText(groups, new Map())).toBe('')
  expect(offeredGroups({})).toEqual([])
})
