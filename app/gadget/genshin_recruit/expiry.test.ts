import { expect, it } from 'vitest'
import { expiryText, nextTime } from './expiry'

it.each([
  ['2024-05-20T10:00:00', 8, 5, '明天 08:05'],
  ['2024-05-20T10:00:00', 23, 30, '23:30'],
  ['2024-05-20T10:00:00', 10, 0, '10:00'],
  ['2024-05-20T10:00:01', 10, 0, '明天 10:00'],
])('at %s the time %i:%i is %s', (at, hour, minute, text) => {
  const now = new Date(at).getTime()
  expect(expiryText(nextTime(hour, minute, now), now)).toBe(text)
})

it('does not call a past day tomorrow', () => {
  const [time, now] = ['2024-05-19T22:00', '2024-05-20T10:00'].map((at) => new Date(at).getTime())
  expect(expiryText(time!, now)).toBe('05月19日 22:00')
})
