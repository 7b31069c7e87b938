import { expect, test } from 'vitest'
import { ratioOfRole, toSave, withNewest, type EditedRatio } from './ratios'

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

test("another manager's changes stay, but for those that were made here too", () => {
  const share = (id: number, islandRatio: number) => ({ ...base, id, islandRatio })
  const before = [share(2, 20), share(3, 30), share(4, 40), share(1, 15)]
  const own = [share(2, 21), share(3, 30), share(4, 40), share(1, 15)]
  const now = [share(2, 22), share(3, 33), share(1, 15)]
  expect(withNewest(own, before, now)).toEqual([share(2, 21), share(3, 33), share(1, 15)])
})

test('a new share is sent as the one that its role has by now, as after a lost answer', () => {
  const shared = { ...base, islandRatio: 15 }
  const added = { ...shared, id: undefined, type: 2, relatedId: 3 }
  const stored = { ...added, id: 9 }
  expect(withNewest([added, shared], [shared], [stored, shared])).toEqual([stored, shared])
})
