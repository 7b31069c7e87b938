import { effectScope } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { markChannelMessageRead } from '@/core/api'
import { store } from '@/core/store'
import { createMessageList } from './message-list'
import { useReadMarks } from './use-read-marks'

vi.mock('@/core/api', async (original) => ({
  ...(await original<object>()),
  markChannelMessageRead: vi.fn(async () => ({})),
}))

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a channel counts as read as far as it was seen, and a hidden window shows nothing', async () => {
  store.commit('SET_USER', { user: { uid: 7, nickName: '', avatarUrl: '' }, uid: 7, token: '' })
  const list = createMessageList()
  const arrive = (ids: string) => list.put({ ids, tk: ids, uid: 8, type: 1, createTime: 1 } as never)
  const show = (isShown: boolean) => store.commit('UPDATE_IS_SHOWN', isShown)
  const told = () => vi.mocked(markChannelMessageRead).mock.calls.map(([{ messageId }]) => messageId)
  const scope = effectScope()
  scope.run(() => useReadMarks(1, 2, list, () => true))

  arrive('10')
  await vi.advanceTimersByTimeAsync(5000)
  expect(told()).toEqual(['10'])
  arrive('11')
  show(false)
  arrive('12')
  await vi.advanceTimersByTimeAsync(20_000)
  expect(told()).toEqual(['10', '11'])
  show(true)
  await vi.advanceTimersByTimeAsync(0)
  expect(told()).toEqual(['10', '11', '12'])
  scope.stop()
})
