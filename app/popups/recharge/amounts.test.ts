import { expect, test } from 'vitest'
import { firstChoice, OTHER } from './amounts'

const goods = [1000, 6000, 30_000].map((bell) => ({ bell, payAmount: bell / 10 }))

test.each([
  ['nothing is missing', goods, 0, { chosen: 1, bells: '' }],
  ['2.5 bells are missing', goods, 250, { chosen: 0, bells: '' }],
  ['the offers cover what is missing', goods, 6001, { chosen: 2, bells: '' }],
  ['no offer is large enough', goods, 40_050, { chosen: OTHER, bells: '401' }],
  ['more is missing than can be bought at once', goods, 2_000_000, { chosen: OTHER, bells: '10000' }],
  ['the usual amount is not on offer', goods.slice(2), 0, { chosen: -1, bells: '' }],
])('when %s', (_when, offered, shortfall, choice) => {
  expect(firstChoice(offered, shortfall)).toEqual(choice)
})
