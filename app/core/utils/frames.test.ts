import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { gatherByFrame } from './frames'

beforeEach(() => {
  vi.useFakeTimers({
    toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'setTimeout', 'clearTimeout'],
  })
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('what comes within a frame is done together, in its order, and a flood in several short turns', () => {
  const gather = gatherByFrame()
  const done: number[] = []
  // Each piece takes a millisecond.
  vi.spyOn(performance, 'now').mockImplementation(() => done.length)
  const work = (item: number) => () => void done.push(item)
  for (let item = 0; item < 120; item++) gather(work(item))
  const counts = [done.length]
  for (let frame = 0; frame < 4; frame++) {
    vi.advanceTimersToNextFrame()
    counts.push(done.length)
  }
  expect(counts).toEqual([1, 51, 101, 120, 120])
  expect(done).toEqual(done.toSorted((one, other) => one - other))
  gather(work(120))
  expect(done).toHaveLength(121)
})

test('a window that draws no frames hears of everything all the same', () => {
  vi.stubGlobal('requestAnimationFrame', () => 0)
  const gather = gatherByFrame()
  const done = vi.fn()
  gather(done)
  gather(done)
  expect(done).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(100)
  expect(done).toHaveBeenCalledTimes(2)
})

test('a hidden page, whose timers come late, hears at once of all that comes together', async () => {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  vi.spyOn(performance, 'now').mockReturnValue(0)
  const gather = gatherByFrame()
  const turns: number[][] = []
  let turn: number[] | undefined
  const work = (item: number) => () => {
    if (!turn) {
      turns.push((turn = []))
      queueMicrotask(() => (turn = undefined))
    }
    turn.push(item)
  }
  const moment = () => new Promise((resolve) => setImmediate(resolve))
  for (let item = 0; item < 20; item++) {
    gather(work(item))
    await moment()
  }
  // No timer ends meanwhile.
  for (let wait = 0; wait < 1000 && turns.flat().length < 20; wait++) await moment()
  expect(turns.flat()).toHaveLength(20)
  expect(turns.length).toBeLessThan(4)
})
