import { expect, test } from 'vitest'
import { hasNews, orderIslands } from './islands'

const islands = (...ids: number[]) => ids.map((id) => ({ id }))

test.each([
  ['follows the folders and skips islands that are gone', [[3, 1], [9]], [3, 1, 2]],
  ['takes an island that two folders name once', [[2], [2, 1]], [2, 1, 3]],
  ['is the order of the service without folders', undefined, [1, 2, 3]],
])('the order %s', (_, folders, order) => {
  const config = folders && { list: folders.map((islandIds) => ({ islandIds })) }
  expect(orderIslands(islands(1, 2, 3), config).map(({ id }) => id)).toEqual(order)
})

test.each([
  ['newer than the last visit', 20, 10, true],
  ['older than the last visit', 10, 20, false],
  ['in an island never visited here', 20, 0, false],
  ['of which the service knows nothing', undefined, 10, false],
])('content %s', (_, latest, visit, isNews) => expect(hasNews(latest, visit)).toBe(isNews))
