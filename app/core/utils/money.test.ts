import { expect, test } from 'vitest'
import { balanceText, fromHundredths, incomeText, toHundredths, withCents } from './money'

test.each([
  ['19.99', 1999],
  ['9.87', 987],
  ['0.29', 29],
  ['0.999', 99],
  ['20000', 2_000_000],
  ['', 0],
])('"%s" is %i hundredths', (typed, hundredths) => {
  expect(toHundredths(typed)).toBe(hundredths)
})

test.each([
  [0, '0', '0.00', '0', '0'],
  [250, '2.5', '2.50', '2.50', '2.00'],
  [1990, '19.9', '19.90', '19.90', '19.00'],
  [12_345_678, '123456.78', '123456.78', '12.34W', '12.34W'],
])(
  '%i hundredths show as %s, %s, as income %s and as balance %s',
  (amount, plain, cents, income, balance) => {
    expect([fromHundredths(amount), withCents(amount), incomeText(amount), balanceText(amount)]).toEqual([
      plain,
      cents,
      income,
      balance,
    ])
  },
)
