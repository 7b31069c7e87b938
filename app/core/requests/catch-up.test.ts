import { effectScope, ref, shallowRef } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { bus } from '../bus'
import { useCatchUp } from './catch-up'
import { ApiError } from './http'
import type { LoadState } from '.'
import type { MqttMessage } from '../types'

const lost = new ApiError({ err: new Error('Network Error') })
const refused = new ApiError({ status: -1, message: '没有权限', data: null })

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('loads after each loss, until the service has answered or the component has gone', async () => {
  const scope = effectScope()
  const load = vi.fn(async () => {})
  scope.run(() => useCatchUp(load))
  load.mockRejectedValueOnce(lost).mockRejectedValueOnce(lost)
  bus.$emit('MQTT_RECONNECTED_AFTER_LOSS')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(load).toHaveBeenCalledTimes(3)

  // A refusal is an answer, and would be told again with each repetition.
  load.mockRejectedValueOnce(refused)
  bus.$emit('MQTT_RECONNECTED_AFTER_LOSS')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(load).toHaveBeenCalledTimes(4)

  load.mockRejectedValue(lost)
  bus.$emit('MQTT_RECONNECTED_AFTER_LOSS')
  await vi.advanceTimersByTimeAsync(0)
  scope.stop()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(load).toHaveBeenCalledTimes(5)
})

it('loads a list anew with the items that change it, once for several, until it has come', async () => {
  const scope = effectScope()
  const state = ref<LoadState>('idle')
  const answers: LoadState[] = ['failed', 'idle', 'idle']
  const reload = vi.fn(async () => (state.value = answers.shift()!))
  scope.run(() =>
    useCatchUp(
      { state, failure: shallowRef(lost), reload },
      ({ subType, msg }) => subType === 46 && msg.channelId === 3,
    ),
  )
  const tell = (subType: number, channelId: number) =>
    bus.$emit('MQTT_VOICE_CHANNEL_MESSAGE_ARRIVED', { subType, msg: { channelId } } as unknown as MqttMessage)
  tell(46, 4)
  tell(47, 3)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(reload).not.toHaveBeenCalled()

  for (let time = 0; time < 3; time++) tell(46, 3)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(reload).toHaveBeenCalledTimes(2)
  scope.stop()
})
