import { expect, it } from 'vitest'
import { rightsOver } from './rights'

it.each([
  ['takes a right that another manager has taken as well', 0b11, 0b01, 0b01, 0b01],
  ['keeps what another one has switched', 0b0011, 0b0111, 0b1001, 0b1101],
  ['changes nothing once more after a lost answer', 0b11, 0b101, 0b101, 0b101],
])('%s', (_, before, given, now, expected) => expect(rightsOver(before, given, now)).toBe(expected))
