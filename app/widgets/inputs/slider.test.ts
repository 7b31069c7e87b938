import { expect, test } from 'vitest'
import { draggedValue, pressedValue, steppedValue } from './slider'

// 200 px are left for the knob's centre.
const flat = { start: 100, length: 214, vertical: false }
const upright = { ...flat, vertical: true }

test.each([
  [flat, 107, 0],
  [flat, 207, 50],
  [flat, 208, 51],
  [flat, 0, 0],
  [flat, 900, 100],
  [upright, 107, 100],
  [upright, 257, 25],
])('a press on %o at %i gives %i', (track, point, value) => {
  expect(pressedValue(point, track, 100)).toBe(value)
})

test.each([
  [flat, 150, 190, 60],
  [flat, 150, 0, 0],
  [upright, 150, 110, 60],
  [upright, 150, 900, 0],
])('a drag on %o from %i to %i takes 40 to %i', (track, from, to, value) => {
  expect(draggedValue(40, from, to, track, 100)).toBe(value)
})

test.each([
  ['ArrowUp', 41],
  ['ArrowLeft', 39],
  ['PageDown', 30],
  ['Home', 0],
  ['End', 100],
  ['Enter', undefined],
])('%s takes 40 to %s', (key, value) => {
  expect(steppedValue(key, 40, 100)).toBe(value)
})
