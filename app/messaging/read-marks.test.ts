import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { markChannelMessageRead } from '@/core/api'
import { ApiError } from '@/core/requests/http'
import { store } from '@/core/store'
import { tellRead } from './read-marks'
import { createMessageList } from './view/message-list'
import { useReadMarks } from './view/use-read-marks'

vi.mock('@/core/api', async (original) => ({
  ...(await original<object>()),
  markChannelMessageRead: vi.fn(async () => ({})),
}))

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

test('a channel counts as read as far as it was seen, and a hidden window shows nothing', async () => {
  store.commit('SET_USER', { user: { uid: 7, nickName: '', avatarUrl: '' }, uid: 7, token: '' })
  const list = createMessageList()
  const arrive = (ids: string) => list.put({ ids, tk: ids, uid: 8, type: 1, createTime: 1 } as never)
  const show = (isShown: boolean) => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(!isShown)
    document.dispatchEvent(new Event('visibilitychange', { bubbles: true }))
  }
  const told = () => vi.mocked(markChannelMessageRead).mock.calls.map(([{ messageId }]) => messageId)
  const scope = effectScope()
  scope.run(() => useReadMarks(1, 2, list, () => true))

  arrive('10')
  await vi.advanceTimersByTimeAsync(5000)
  expect(told()).toEqual(['10'])
  show(false)
  arrive('11')
  await vi.advanceTimersByTimeAsync(20_000)
  expect(told()).toEqual(['10'])
  show(true)
  await vi.advanceTimersByTimeAsync(0)
  expect(told()).toEqual(['10', '11'])
  scope.stop()
})
