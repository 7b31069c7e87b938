import { expect, test } from 'vitest'
import { fitPicture, movePicture, zoomPicture } from './picture-box'

const WINDOW = { width: 1300, height: 800 }
const CENTRE = { x: 650, y: 400 }
const box = (left: number, top: number, width: number, height: number) => ({ left, top, width, height })

test.each([
  ['one with room at its own size', 400, 200, box(450, 300, 400, 200)],
  ['a wide one between margins left and right', 2440, 1000, box(40, 150, 1220, 500)],
  ['a tall one between margins above and below', 1000, 1440, box(400, 40, 500, 720)],
  ['one that nearly fits without enlarging it', 1215, 725, box(42.5, 37.5, 1215, 725)],
])('a picture opens in the middle: %s', (_, width, height, shown) => {
  expect(fitPicture({ width, height }, WINDOW)).toEqual(shown)
})

test.each([
  ['what fits stays in the middle', box(450, 300, 400, 200), 1.2, { x: 0, y: 0 }, box(410, 280, 480, 240)],
  ['the point stays put', box(-350, -200, 2000, 1200), 1.5, CENTRE, box(-850, -500, 3000, 1800)],
  ['no gap at the edge', box(0, 0, 2000, 1200), 0.8, { x: 1300, y: 800 }, box(0, 0, 1600, 960)],
  ['100 px are the least', box(550, 345, 200, 110), 0.8, CENTRE, box(559.09, 350, 181.82, 100)],
  ['a small one is not enlarged by it', box(634, 384, 32, 32), 0.8, CENTRE, box(634, 384, 32, 32)],
  ['there is a greatest size', box(0, 0, 4_900_000, 900), 1.2, CENTRE, box(0, 0, 4_900_000, 900)],
])('zooming: %s', (_, before, factor, point, after) => {
  const zoomed = zoomPicture(before, factor, point, WINDOW)
  for (const side of ['left', 'top', 'width', 'height'] as const)
    expect(zoomed[side]).toBeCloseTo(after[side])
})

test('a drag moves a picture only where it is larger than the window, and to its edge at most', () => {
  const shown = box(-100, 300, 1500, 200)
  expect(movePicture(shown, { x: 60, y: 60 }, WINDOW)).toEqual(box(-40, 300, 1500, 200))
  expect(movePicture(shown, { x: -500, y: 0 }, WINDOW)).toEqual(box(-200, 300, 1500, 200))
})
