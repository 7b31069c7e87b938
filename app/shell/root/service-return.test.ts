import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { getClientConfigs } from '@/core/api'
import { bus } from '@/core/bus'
import { ApiError, httpHooks } from '@/core/requests/http'
import { store } from '@/core/store'
import { useServiceReturn } from './service-return'

vi.mock('@/core/api', async (original) => ({ ...(await original<object>()), getClientConfigs: vi.fn() }))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('asks until the service says anything, if only a refusal', async () => {
  const scope = effectScope()
  scope.run(useServiceReturn)
  const heard = vi.fn()
  bus.$on('SERVICE_ANSWERS', heard)
  vi.mocked(getClientConfigs)
    .mockRejectedValueOnce(new ApiError({ err: new Error('Network Error') }))
    .mockRejectedValueOnce(new ApiError({ status: -1, message: '系统繁忙', data: null }))
  httpHooks.noAnswer()
  await vi.advanceTimersByTimeAsync(60_000)
  expect([getClientConfigs, heard].map((spy) => vi.mocked(spy).mock.calls.length)).toEqual([2, 1])

  // What a start without the service lacks comes with its answer.
  vi.mocked(getClientConfigs).mockResolvedValueOnce({ messageMentionControl: false })
  httpHooks.noAnswer()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(store.state.common.clientConfig).toEqual({ messageMentionControl: false })
  scope.stop()
})
