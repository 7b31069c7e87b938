import { expect, test } from 'vitest'
import { transferFee } from './transfer-fee'

test.each([
  ['100', 5],
  ['30', 1],
  ['10', 1],
  ['0', 1],
  ['', 1],
])('a transfer of "%s" at 5 %% costs %i', (amount, fee) => {
  expect(transferFee(amount, 5)).toBe(fee)
})
