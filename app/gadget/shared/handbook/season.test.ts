import { expect, it } from 'vitest'
import { isLimited, monthsOf, turnOf } from './season'

it.each([
  ['11、12、1', 12, undefined],
  ['11、12', 12, 'leaves'],
  ['1、2、3', 12, 'comes'],
  ['1、2、3', 3, 'leaves'],
  ['11、12', 1, undefined],
  ['10', 1, undefined],
  ['1、2、3、4、5、6、7、8、9、10、11、12', 12, undefined],
  ['', 5, undefined],
])('a creature of the months "%s" in month %i: %s', (months, month, turn) => {
  expect(turnOf(months, month)).toBe(turn)
})

it.each([
  [1, 3, true],
  [2, 3, false],
  [2, 9, true],
  // Anywhere in the world it is there until September.
  [0, 9, true],
  [0, 3, false],
])('in hemisphere %i in month %i it is about to go: %s', (hemisphere, month, is) => {
  const creature = { northernHemisphereMonth: '2、3', southernHemisphereMonth: '4、8、9' }
  expect(isLimited(creature, hemisphere, month)).toBe(is)
  expect(monthsOf(creature, 0)).toBe('')
})
