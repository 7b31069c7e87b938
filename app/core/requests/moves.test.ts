import { expect, test } from 'vitest'
import { moveOf, withMoves } from './moves'

const listOf = (names: string) => [...names].map((id) => ({ id }))

test.each([
  ['one step down', [0, 1], 'abcde', 'bacde'],
  ['one step down, when somebody else has moved the next entry', [0, 1], 'abdec', 'badec'],
  ['one step down, when somebody else has moved the passed entry', [0, 1], 'acbde', 'cbade'],
  ['three steps down', [0, 3], 'acebd', 'cebda'],
  ['one step up, when somebody else has moved the next entry', [2, 1], 'adbce', 'adcbe'],
  ['one step down, when the passed entry was deleted', [0, 1], 'acde', 'acde'],
  ['one step up, when the passed entry was deleted', [2, 1], 'acde', 'acde'],
  ['a step of what was deleted', [0, 1], 'bcde', 'bcde'],
])('%s', (_, [from, to], now, after) => {
  const order = withMoves(listOf(now), [moveOf(listOf('abcde'), from!, to!)])
  expect(order.map(({ id }) => id).join('')).toBe(after)
})
