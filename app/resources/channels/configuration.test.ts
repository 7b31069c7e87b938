import { describe, expect, it } from 'vitest'
import { newGroup, toFilterGroups, toFilterJson, toOrderJson, toSortColumns } from './configuration'
import { postTemplate } from './post-template'
import { remainingTime } from './remaining-time'

const COLUMNS = ['ID', '名称', '等级'].map((name) => ({ colKey: name, name }))

describe('the sort columns', () => {
  const stored = JSON.stringify([{ colKey: '等级', name: '旧名', isDefault: 1, type: 2 }])
  const ticked = (json: string | undefined, isFirst: boolean) => {
    const { list, isBroken } = toSortColumns(COLUMNS, json, isFirst)
    return { saved: JSON.parse(toOrderJson(list)) as unknown, isBroken }
  }
  it('start with the key at a first publication, and as stored later', () => {
    const key = { colKey: 'ID', name: 'ID', isDefault: 1, type: 1 }
    expect(ticked(stored, true)).toEqual({ saved: [key], isBroken: false })
    expect(ticked(stored, false)).toEqual({ saved: JSON.parse(stored) as unknown, isBroken: false })
  })
  it.each([
    ['{}', false],
    ['null', false],
    ['[', true],
  ])('are none when %s is stored', (json, isBroken) => {
    expect(ticked(json, false)).toEqual({ saved: [], isBroken })
  })
})

it('keeps the filter groups of columns that are still there', () => {
  const stored = JSON.stringify({
    filters: [{ groupName: '强度', options: [{ colKey: '等级' }, { colKey: '已删' }] }],
  })
  const { list } = toFilterGroups(COLUMNS, stored)
  expect(JSON.parse(toFilterJson([...list, newGroup(COLUMNS, 1)]))).toEqual({
    filters: [
      { groupName: '强度', options: [{ colKey: '等级', name: '等级' }] },
      { groupName: '自定义筛选1', options: [] },
    ],
  })
  expect(toFilterGroups(COLUMNS, '{"filters":1}')).toEqual({ list: [], isBroken: false })
  const holes = '{"filters":[null,{"groupName":"a","options":null},{"options":[null,{"colKey":"ID"}]}]}'
  expect(JSON.parse(toFilterJson(toFilterGroups(COLUMNS, holes).list))).toEqual({
    filters: [
      { groupName: 'a', options: [] },
      { groupName: '', options: [{ colKey: 'ID', name: 'ID' }] },
    ],
  })
  expect(toFilterGroups(COLUMNS, 'x').isBroken).toBe(true)
})

it('lets no name of a file change the template that calls it', () => {
  expect(postTemplate('卡片', '图鉴.xlsx')).toBe('<@KiApply temp="卡片" content="图鉴.xlsx"></@KiApply>')
  expect(postTemplate('a"${x}', '\\<#b>&')).toBe(
    '<@KiApply temp="a\\x0022\\x0024{x}" content="\\x005c\\x003c\\x0023b\\x003e\\x0026"></@KiApply>',
  )
  expect(postTemplate('', '图鉴.xlsx')).toBe(' ')
})

it.each([
  [59, '59秒'],
  [60, '1分'],
  [61, '1分1秒'],
  [3600, '1小时'],
  [3605, '1小时0分5秒'],
  [7199, '1小时59分59秒'],
])('writes %d seconds as %s', (seconds, text) => {
  expect(remainingTime(seconds)).toBe(text)
})
