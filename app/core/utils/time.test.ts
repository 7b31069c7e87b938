import { afterEach, expect, test, vi } from 'vitest'
import { computed } from 'vue'
import { formatTimeStr } from './time'

afterEach(() => void vi.useRealTimers())

test('what shows as today becomes yesterday within a minute of waking up, and is made anew only then', () => {
  vi.useFakeTimers({ now: new Date(2024, 2, 10, 23, 0) })
  const format = vi.fn(() => formatTimeStr(new Date(2024, 2, 10, 22, 0)))
  const text = computed(format)
  expect(text.value).toBe('今天 22:00')
  // `today` dates from the start of the module, so its first check changes it.
  vi.advanceTimersByTime(60_000)
  void text.value
  format.mockClear()
  vi.advanceTimersByTime(600_000)
  expect([text.value, format.mock.calls.length]).toEqual(['今天 22:00', 0])
  // The clock goes on while the computer sleeps, and timers don't.
  vi.setSystemTime(new Date(2024, 2, 11, 7, 0))
  vi.advanceTimersByTime(60_000)
  expect(text.value).toBe('昨天 22:00')
})
