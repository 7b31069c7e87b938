import { expect, test, vi } from 'vitest'
import { playAnimateAudio } from './sounds'

test('what could not be heard when it happened does not sound at the first press', async () => {
  vi.useFakeTimers()
  const begun = vi.fn()
  let press = () => {}
  const pressed = new Promise<void>((resolve) => (press = resolve))
  const suspend = vi.fn(async () => {})
  class Node {
    gain = { setValueAtTime() {}, linearRampToValueAtTime() {}, exponentialRampToValueAtTime() {} }
    connect = (next: unknown) => next
    start = begun
    stop = () => {}
  }
  vi.stubGlobal(
    'AudioContext',
    class {
      currentTime = 0
      resume = () => pressed
      suspend = suspend
    },
  )
  vi.stubGlobal('OscillatorNode', Node)
  vi.stubGlobal('GainNode', Node)

  playAnimateAudio('new_msg')
  playAnimateAudio('user_join_voice')
  await vi.advanceTimersByTimeAsync(10_000)
  press()
  await vi.advanceTimersByTimeAsync(0)
  expect(begun).not.toHaveBeenCalled()
  expect(suspend).toHaveBeenCalledOnce()
  playAnimateAudio('new_msg')
  await vi.advanceTimersByTimeAsync(0)
  expect(begun).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})
