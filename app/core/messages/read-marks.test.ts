import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '../requests/http'
import { tellRead } from './read-marks'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const lost = () => new ApiError({ err: new Error('Network Error') })

test('a mark is repeated until the service has it, or a newer one takes its place', async () => {
  const first = vi.fn().mockRejectedValue(lost())
  const newer = vi.fn().mockRejectedValueOnce(lost()).mockResolvedValue({})
  const told = [tellRead('channel 1', first)]
  await vi.advanceTimersByTimeAsync(20_000)
  expect(first).toHaveBeenCalledTimes(5)
  told.push(tellRead('channel 1', newer))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(await Promise.all(told)).toEqual([false, true])
  expect([first, newer].map(({ mock }) => mock.calls.length)).toEqual([5, 2])
})

test('a newer mark never reaches the service before an older one', async () => {
  let end!: (value: object) => void
  const slow = vi.fn(() => new Promise((resolve) => (end = resolve)))
  const [overtaken, newest] = [vi.fn(), vi.fn().mockResolvedValue({})]
  const told = [tellRead('channel 1', slow)]
  await vi.advanceTimersByTimeAsync(100)
  told.push(...[overtaken, newest].map((mark) => tellRead('channel 1', mark)))
  await vi.advanceTimersByTimeAsync(10_000)
  expect(newest).not.toHaveBeenCalled()
  end({})
  expect(await Promise.all(told)).toEqual([true, false, true])
  expect(overtaken).not.toHaveBeenCalled()
})

test('a mark that the service refuses for good is given up', async () => {
  const mark = vi.fn().mockRejectedValue(new ApiError({ status: -15004, message: '', data: null }))
  const told = tellRead('channel 1', mark)
  await vi.advanceTimersByTimeAsync(60_000)
  expect([await told, mark.mock.calls.length]).toEqual([false, 5])
})
