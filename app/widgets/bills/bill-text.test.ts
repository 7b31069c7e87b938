import { expect, test } from 'vitest'
import type { BillEntry } from '@/core/api'
import { billLines, islandBillTitle, ownBillTitle, type BillPart } from './bill-text'

const title = JSON.stringify({
  rewardNickname: '<b>甲',
  rewardDNo: '1',
  targetNickname: '乙',
  targetDNo: '2',
  giftCount: 3,
  giftName: '花',
})
const desc = JSON.stringify({
  channel: '大厅',
  giftSubject: '消息',
  islandName: '岛',
  islandNo: '9',
  commission: '10%',
})
const entry = (fields: Partial<BillEntry>) =>
  ({ tradeType: 20, direction: 2, title, desc, ...fields }) as BillEntry
const text = (parts: BillPart[]) => parts.map((part) => part.text).join('')

test.each([
  ['given by the user', ownBillTitle(1, entry({})), '给 乙 (2) 赠送 3个花'],
  ['in the mileage bill', ownBillTitle(2, entry({ direction: 1 })), '<b>甲 (1) 赠送 3个花'],
  ['received by an island', islandBillTitle(entry({ direction: 1 })), '<b>甲 (ID：1) 赠送 3个花'],
  ['of another kind', ownBillTitle(1, entry({ tradeType: 40, title: '提现' })), '提现'],
  ['whose record is broken', islandBillTitle(entry({ title: '{' })), ' (ID：) 赠送 个'],
])('a bill %s', (_about, parts, said) => {
  expect(text(parts)).toBe(said)
})

test('a description has its lines, a broken or missing one none', () => {
  expect(billLines(entry({}))).toEqual(['大厅 - 消息', '岛（9）抽成10%'])
  expect(billLines(entry({ tradeType: 10, desc: 'a\nb' }))).toEqual(['a', 'b'])
  for (const broken of ['{', 'null', undefined]) expect(billLines(entry({ desc: broken }))).toEqual([])
})
