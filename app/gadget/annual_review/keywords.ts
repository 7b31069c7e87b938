import dayjs from 'dayjs'
import { percentOf } from '../runtime/utils/values'
import type { AnniversaryRecord } from './api'
import { collected, REVIEWED_TYPES } from './story'

const FIRST_DAY = '2020-03-20'
const SETTLED = 150

/** What somebody's year can be called; the same record always gives the same words. */
export function keywordsOf(record: AnniversaryRecord): string[] {
  const {
    acRegisterDate,
    countMyRank = 0,
    countJoinedRank = 0,
    countExchangedUser = 0,
    countChatMsg = 0,
    animalNameList,
  } = record
  const since = acRegisterDate ? dayjs(acRegisterDate) : undefined
  const kinds = collected(record)
  const all = REVIEWED_TYPES.reduce((sum, { totalCount }) => sum + totalCount, 0)
  const completion = percentOf(
    kinds.reduce((sum, { myCount }) => sum + myCount, 0),
    all,
  )
  const pick = (value: number, ...steps: [above: number, word: string][]) =>
    steps.find(([above]) => value > above)?.[1] ?? ''

  return [
    since?.format('YYYY-MM-DD') === FIRST_DAY
      ? '动森哥伦布'
      : since && dayjs().diff(since, 'day') > SETTLED
        ? '小地主'
        : '打工人',
    pick(completion, [80, '收集狂魔'], [50, '图鉴达人'], [-1, '佛系建岛']),
    ...(countMyRank || countJoinedRank
      ? countMyRank >= countJoinedRank
        ? ['活雷锋', '菜贩头子']
        : ['旅行达人', '资深炒家']
      : ['圈岛自萌', '一菜难求']),
    pick(countExchangedUser, [10, '日中为市'], [5, '交能易作'], [0, '互通有无'], [-1, '一换倾心']),
    ...(countJoinedRank >= 60 ? ['空中飞人'] : []),
    ...(countChatMsg >= 80 ? ['雪中送炭'] : []),
    ...((animalNameList?.length ?? 0) > 3 ? ['高朋满座'] : []),
    ...kinds.map(({ percent, tags: [top, middle, low] }) =>
      percent >= 100 ? top : percent >= 50 ? middle : low,
    ),
  ]
}

const between = (least: number, most: number) => least + Math.floor(Math.random() * (most - least + 1))

/** The words in a new order and with new looks. */
export function scattered(words: string[]): { word: string; look: string }[] {
  const left = [...words]
  return words.map(() => {
    const [word = ''] = left.splice(between(0, left.length - 1), 1)
    const look = [
      `mg-${between(1, 9)}`,
      `fs-${between(1, 9)}`,
      `opa-${between(1, 4)}`,
      `as-${between(1, 3)}`,
      `fw-${between(1, 3)}`,
    ]
    return { word, look: look.join(' ') }
  })
}
