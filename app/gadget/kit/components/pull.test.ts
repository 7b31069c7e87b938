import { beforeEach, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { PULL_LIMIT, usePull } from './pull'

beforeEach(() => void vi.useFakeTimers({ now: 10_000 }))

const touch = (clientY: number) =>
  ({ touches: [{ clientY }], cancelable: true, preventDefault() {} }) as unknown as TouchEvent

function pulled(act: (list: ReturnType<typeof usePull>) => void, scrollTop = 0) {
  const refresh = vi.fn()
  const list = usePull(ref({ scrollTop } as HTMLElement), () => false, refresh)
  act(list)
  vi.runAllTimers()
  expect(list.distance.value).toBe(0)
  return refresh.mock.calls.length
}

it('refreshes a list that is pulled far enough from its top', () => {
  const drag = (length: number) => (list: ReturnType<typeof usePull>) => {
    list.listeners.touchstart(touch(100))
    list.listeners.touchmove(touch(100 + length))
    list.listeners.touchend()
  }
  expect(pulled(drag(PULL_LIMIT * 2))).toBe(1)
  expect(pulled(drag(PULL_LIMIT))).toBe(0)
  expect(pulled(drag(PULL_LIMIT * 2), 10)).toBe(0)
})

it('takes a wheel that begins at the top, not one that arrives there', () => {
  const turn = (list: ReturnType<typeof usePull>) => {
    for (let step = 0; step < 4; step++) list.listeners.wheel({ deltaY: -100 } as WheelEvent)
  }
  expect(pulled(turn)).toBe(1)
  const arrive = (list: ReturnType<typeof usePull>) => {
    list.listeners.scroll()
    turn(list)
  }
  expect(pulled(arrive)).toBe(0)
})
