import { expect, test } from 'vitest'
import { readMapPoints, tilePath } from './points'

test.each([
  [3, 0, 0, '4/tile--4_3'],
  [3, 7, 7, '4/tile-3_-4'],
  [3, -1, 0, '4/tile-3_3'],
  [5, 15, 15, '6/tile--1_0'],
  [5, 16, 16, '6/tile-0_-1'],
  [7, 64, 63, '8/tile-0_0'],
  [7, 127, 0, '8/tile-63_63'],
])('at zoom %i the tile %i, %i is %s', (z, x, y, name) => {
  expect(tilePath({ x, y, z })).toBe(`genshin/map2/${name}_m.png`)
})

test('there are no tiles above and below the map', () => {
  expect([-1, 8].map((y) => tilePath({ x: 0, y, z: 3 }))).toEqual(['', ''])
})

test('points are read below the header; a last empty line belongs to no category', () => {
  const points = readMapPoints('id,lng,lat,level,itemId,category\n7,-1.5,2,1,30,Teleport\r\n')
  expect(points[0]).toEqual({
    id: '7',
    lng: '-1.5',
    lat: '2',
    level: '1',
    itemId: '30',
    category: 'Teleport',
  })
  expect(points[1]?.category).toBe('')
})
