import { expect, it } from 'vitest'
import { complaintOf } from './title'

it.each([
  ['四个汉字', true],
  ['eightlet', true],
  ['三个字ab', true],
  ['五个汉字了', false],
  ['nineletter', false],
  ['四个汉字a', false],
  ['', false],
])('the title "%s" fits: %s', (title, fits) => expect(complaintOf(title) === undefined).toBe(fits))
