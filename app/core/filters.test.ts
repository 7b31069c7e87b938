import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { filters, showSteamJumpTip } from './filters'
import { registerOpeners } from './popups/openers'

const now = new Date(2024, 2, 10, 14, 30, 20)
const ago = (seconds: number) => now.getTime() - seconds * 1000

beforeEach(() => void vi.useFakeTimers({ now }))
afterEach(() => void vi.useRealTimers())

test.each([
  [ago(-5), '刚刚'],
  [ago(30), '刚刚'],
  [ago(90), '1分钟前'],
  [ago(7300), '2小时前'],
  [ago(15 * 3600), '1天前'],
  [ago(25 * 3600), '2天前'],
  [ago(40 * 86_400), '2024-01-30'],
])('%i was %s', (time, text) => {
  expect(filters.time(time)).toBe(text)
})

test.each([
  [ago(600), '14:20'],
  [new Date(2024, 2, 9, 12, 0), '昨天 12:00'],
  [new Date(2024, 1, 3, 9, 5), '2-3 09:05'],
  [new Date(2023, 1, 3, 9, 5), '2023-2-3 09:05'],
])('beside a message %s reads %s', (time, text) => {
  expect(filters.getTimeText(time)).toBe(text)
})

test('patterns', () => {
  const time = new Date(2024, 2, 5, 7, 8, 9, 12)
  expect(filters.unix2Date(time, 'YY/M/D')).toBe('24/3/5')
  expect(filters.unix2DateTime(String(time.getTime()))).toBe('2024-03-05 07:08')
  expect(filters.unix2DateTime(time, 'q ss.S hh hh')).toBe('1 09.12 07 hh')
  expect([0, undefined, ''].map((none) => filters.unix2DateTime(none))).toEqual(['-', '-', '-'])
  expect(filters.unix2DateTimeDefault(ago(60))).toBe('14:29')
  expect(filters.unix2DateTimeForOrder(ago(60))).toBe('今天 14:29')
  expect(filters.unix2DateTimeForOrder(time)).toBe('2024-03-05 07:08')
})

test('names of days', () => {
  const days = [9, 10, 11, 12, 13].map((day) => filters.unix2DayName(new Date(2024, 2, day, 23, 59)))
  expect(days).toEqual(['2024-03-09', '今天', '明天', '后天', '2024-03-13'])
  const starts = ['今天', '明天', '后天', '?'].map((name) => new Date(filters.dayNameToUnix(name)).getDate())
  expect(starts).toEqual([10, 11, 12, 10])
})

test('numbers and durations', () => {
  const shares = [0.12345, 0.29, 1, undefined, NaN].map((share) => filters.percentage(share))
  expect(shares).toEqual(['12.34%', '29%', '100%', '0%', '0%'])
  const duration = (62 * 60 + 5) * 1000
  expect([filters.ms2Time(duration), filters.ms2HHMM(duration)]).toEqual(['62:05', '01:02'])
  expect([filters.leftpad(7, 3, 0), filters.leftpad('ab', 4)]).toEqual(['007', '  ab'])
})

test('the Steam notice shows until the user has had enough of it; closing it goes nowhere', async () => {
  const modal = vi.fn()
  registerOpeners({ modal })
  const go = vi.fn()
  for (const outcome of [{}, { confirm: true }, { cancel: true }]) {
    modal.mockResolvedValueOnce(outcome)
    await showSteamJumpTip(go)
  }
  await showSteamJumpTip(go)
  expect([modal.mock.calls.length, go.mock.calls.length]).toEqual([3, 3])
  localStorage.clear()
})
