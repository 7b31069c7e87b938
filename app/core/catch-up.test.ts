import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { bus } from './bus'
import { useCatchUp } from './catch-up'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('loads after each loss, until the service has answered or the component has gone', async () => {
  const scope = effectScope()
  const load = vi.fn(async () => {})
  scope.run(() => useCatchUp(load))
  load.mockRejectedValueOnce(new Error()).mockRejectedValueOnce(new Error())
  bus.$emit('MQTT_RECONNECTED_AFTER_LOSS')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(load).toHaveBeenCalledTimes(3)

  load.mockRejectedValue(new Error())
  bus.$emit('MQTT_RECONNECTED_AFTER_LOSS')
  await vi.advanceTimersByTimeAsync(0)
  scope.stop()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(load).toHaveBeenCalledTimes(4)
})
