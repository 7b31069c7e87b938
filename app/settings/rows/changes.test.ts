import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '@/core/requests/http'
import { LATENESS_MS } from '@/core/requests/outcome'
import { useChanges } from './changes'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a change without an answer is looked up at once and when the service must be through, but not during another', async () => {
  const reload = vi.fn(async () => true)
  const scope = effectScope()
  const { change } = scope.run(() => useChanges({ reload, drop() {} }))!
  const lose = () =>
    change(
      1,
      () => {},
      () => Promise.reject(new ApiError({ err: new Error('lost') })),
    )
  await lose()
  expect(reload).toHaveBeenCalledTimes(1)

  let answer = () => {}
  const saved = change(
    2,
    () => {},
    () => new Promise<void>((done) => (answer = done)),
  )
  await vi.advanceTimersByTimeAsync(LATENESS_MS)
  expect(reload).toHaveBeenCalledTimes(1)
  answer()
  await saved
  expect(reload).toHaveBeenCalledTimes(2)

  await lose()
  scope.stop()
  await vi.advanceTimersByTimeAsync(LATENESS_MS)
  expect(reload).toHaveBeenCalledTimes(3)
})
