import { expect, it } from 'vitest'
import { factorTo, firstPlacing, fitBox, within, zoomed, zoomLevel } from './crop'

const box = { width: 400, height: 200 }
const picture = { width: 1000, height: 1000 }

it('the box is the largest of its proportion', () => {
  const area = { width: 494, height: 400 }
  expect(fitBox({ width: 512, height: 512 }, area)).toEqual({ width: 400, height: 400 })
  expect(fitBox({ width: 988, height: 200 }, area)).toEqual({ width: 494, height: 100 })
})

it('the picture covers the box, however it is moved and zoomed', () => {
  const first = firstPlacing(picture, box)
  expect(first).toEqual({ scale: 0.5, x: -50, y: -150 })
  expect(within({ ...first, x: 30, y: -9999 }, picture, box)).toEqual({ scale: 0.5, x: 0, y: -300 })

  expect(zoomed(first, 0.01, picture, box)).toEqual({ scale: 0.4, x: 0, y: -100 })
  expect(zoomed(first, 99, picture, box).scale).toBe(4)
  // What lies under the pointer stays there.
  expect(zoomed(first, 2, picture, box, { x: 50, y: 50 })).toEqual({ scale: 1, x: -150, y: -350 })
})

it('a level leads back to itself', () => {
  const first = firstPlacing(picture, box)
  const half = zoomed(first, factorTo(0.5, first, picture, box), picture, box)
  expect(zoomLevel(half, picture, box)).toBeCloseTo(0.5)
})
