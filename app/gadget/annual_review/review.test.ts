import { expect, it } from 'vitest'
import type { AnniversaryRecord } from './api'
import { keywordsOf, scattered } from './keywords'
import { pagesOf } from './story'

const cases: [record: AnniversaryRecord, words: string[], missing: string[]][] = [
  [{ acRegisterDate: '2020-03-20T09:00' }, ['动森哥伦布'], ['小地主']],
  [{ acRegisterDate: '2020-03-21T09:00' }, ['小地主'], ['打工人']],
  [{ countMyRank: 5, countJoinedRank: 5 }, ['活雷锋', '菜贩头子'], ['旅行达人']],
  [{ countMyRank: 0, countJoinedRank: 3 }, ['旅行达人', '资深炒家'], ['一菜难求']],
  [{ countExchangedUser: 10 }, ['交能易作'], []],
  [{ countExchangedUser: 5 }, ['互通有无'], []],
  [{ countJoinedRank: 60, countChatMsg: 80 }, ['空中飞人', '雪中送炭'], []],
  [{ countJoinedRank: 59, countChatMsg: 79 }, [], ['空中飞人', '雪中送炭']],
  [{ fishCount: 40 }, ['垂钓者'], []],
  [{ fishCount: 79 }, ['垂钓者'], []],
  [{ fishCount: 80 }, ['摸鱼大佬'], []],
  [{ animalNameList: ['a', 'b', 'c', 'd'] }, ['高朋满座'], []],
]
it.each(cases)('%o is called so', (record, words, missing) => {
  const given = keywordsOf(record)
  expect(given).toEqual(expect.arrayContaining(words))
  expect(given.filter((word) => missing.includes(word))).toEqual([])
})

it('finds fifteen words for an empty year, and keeps them while they are scattered', () => {
  const words = keywordsOf({})
  expect(words).toHaveLength(15)
  expect(
    scattered(words)
      .map(({ word }) => word)
      .sort(),
  ).toEqual([...words].sort())
})

it('tells only what there is to tell', () => {
  expect(pagesOf({})).toEqual([1, 2, 3, 4, 6, 8, 10, 11])
  expect(pagesOf({ countJoinedRank: 1, theLatestJoinedTime: 5, designListCoverUrl: 'x' })).toHaveLength(11)
})
