import { expect, it, vi } from 'vitest'
import { bus } from './bus'
import { followOutages } from './outages'

it('after a lost answer the page asks again, ever more seldom, and soon again after the next one', () => {
  vi.useFakeTimers()
  followOutages()
  let isDown = true
  const tries: number[] = []
  const fail = () => {
    bus.$emit('SERVICE_UNREACHABLE')
    bus.$emit('SERVICE_UNREACHABLE')
  }
  addEventListener('online', () => {
    tries.push(performance.now())
    if (isDown) fail()
  })
  const triesAfter = (ms: number) => {
    const start = performance.now()
    tries.length = 0
    fail()
    vi.advanceTimersByTime(ms)
    return tries.map((time) => (time - start) / 1000)
  }
  expect(triesAfter(100_000)).toEqual([5, 15, 35, 65, 95])
  isDown = false
  vi.advanceTimersByTime(600_000)
  expect(triesAfter(600_000)).toEqual([5])
})
