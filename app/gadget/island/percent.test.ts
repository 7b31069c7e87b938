import { expect, it } from 'vitest'
import { percentOf } from './percent'

it.each([
  [0.07, 7],
  [0.14, 14],
  [0.123, 13],
  [-0.123, -12],
  [-0.5, -50],
  [-0.001, 0],
  [0, 0],
])('shows a change of %d as %i percent', (fraction, percent) => expect(percentOf(fraction)).toBe(percent))
