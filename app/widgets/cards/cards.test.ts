import { expect, test } from 'vitest'
import { parseCard } from './card'
import { timeLeft } from './countdown'

const HOUR = 3_600_000
const DAY = 24 * HOUR
test.each([
  ['day', 400 * DAY, [99, 99, 99, 99]],
  ['day', 2 * DAY + 3 * HOUR, [2, 3, 0, 0]],
  ['day', -1, [0, 0, 0, 0]],
  ['hour', 30 * HOUR, [0, 30, 0, 0]],
  ['hour', 100 * HOUR, [0, 100, 0, 0]],
  ['hour', 101 * HOUR, [0, 99, 99, 99]],
])('a countdown by %s with %i ms left shows %o', (style, left, figures) => {
  const { days, hours, minutes, seconds } = timeLeft(1000 + left, 1000, style)
  expect([days, hours, minutes, seconds]).toEqual(figures)
})

test('a card keeps only what it may hold', () => {
  const hostile = {
    title: {},
    components: [
      null,
      3,
      { type: 'section', text: 'no record', accessory: { type: 'button', name: { a: 1 } } },
    ],
  }
  expect(parseCard(JSON.stringify(hostile))).toMatchObject({
    title: '',
    theme: 'default',
    components: [{ type: 'section', accessory: { type: 'button' } }],
  })
  for (const broken of ['{', 'null', '3', undefined]) expect(parseCard(broken)).toBeUndefined()
})
