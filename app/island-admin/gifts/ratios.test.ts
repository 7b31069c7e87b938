import { expect, test } from 'vitest'
import { ratioOfRole, toSave, type EditedRatio } from './ratios'

const base: EditedRatio = { id: 1, islandId: 7, type: 1, islandRatio: 15, platRatio: 10, userRatio: 75 }

test('the receiver gets what the island and the platform leave, and the default comes last', () => {
  const role = { ...ratioOfRole({ id: 3, title: '画师' }, base), islandRatio: '90' }
  expect(toSave([role], base)?.map(({ relatedId, userRatio }) => [relatedId, userRatio])).toEqual([
    [3, 0],
    [undefined, 75],
  ])
})

test.each([[''], ['91'], ['-1']])('a share of "%s" is not saved', (islandRatio) => {
  expect(toSave([], { ...base, islandRatio })).toBeUndefined()
})
