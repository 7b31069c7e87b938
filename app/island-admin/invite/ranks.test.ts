import { expect, test } from 'vitest'
import { ranks } from './ranks'

test('those who invited equally many share a place', () => {
  expect(ranks([9, 7, 7, 3, 3, 3, 1])).toEqual([1, 2, 2, 4, 4, 4, 7])
})
