import { expect, test } from 'vitest'
import { transferFee } from './points'

test.each([
  ['', 5, 1],
  ['0', 5, 1],
  ['30', 5, 1],
  ['100', 5, 5],
  [10, 10, 1],
  [25, 10, 2],
  [1000, 50, 500],
])('a transfer of "%s" at %i %% costs %i', (amount, percent, fee) => {
  expect(transferFee(amount, percent)).toBe(fee)
})
