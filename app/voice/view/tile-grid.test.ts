import { expect, test } from 'vitest'
import { tileGrid } from './tile-grid'

const stage = { width: 948, height: 280 }

test.each([
  [1, 1],
  [3, 3],
  [6, 3],
  [7, 4],
  [10, 5],
  [13, 7],
  [40, 7],
])('%i people sit in rows of %i', (count, columns) => {
  expect(tileGrid(count, stage).columns).toBe(columns)
})

test.each([
  ['two on a large stage', 2, { width: 1300, height: 500 }, 96],
  ['two on a small one', 2, { width: 700, height: 150 }, 64],
  ['a crowd', 60, stage, 50],
])('the pictures of %s are as large as fits', (_, count, size, face) => {
  expect(tileGrid(count, size).face).toBe(face)
})

test.each([
  [3, 3],
  [10, 5],
])('on a maximised window %i people sit in rows of %i', (count, columns) => {
  expect(tileGrid(count, { width: 2200, height: 1100 })).toMatchObject({ columns, width: 264 })
})

test('tiles never stand out of the stage', () => {
  for (let count = 1; count <= 30; count++) {
    for (const width of [300, 731, 948, 1500]) {
      const grid = tileGrid(count, { width, height: 225 })
      expect(grid.columns * (grid.width + 8) - 8).toBeLessThanOrEqual(width)
    }
  }
})
