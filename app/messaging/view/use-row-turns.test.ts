import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import type { ChannelMessage } from '@/core/types'
import { createMessageList } from './message-list'
import { useRowTurns } from './use-row-turns'

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame'] })
})
afterEach(() => {
  vi.useRealTimers()
})

test('of many messages the newest are drawn first, and the others frame by frame', async () => {
  const list = createMessageList()
  const scope = effectScope()
  const rows = scope.run(() => useRowTurns(list))!
  const arrive = async (first: number, last: number) => {
    for (let ids = first; ids <= last; ids++) {
      list.put({ ids: String(ids), uid: 7, createTime: ids } as ChannelMessage, true)
      rows.drawSoon()
    }
    await nextTick()
  }
  const drawn = () =>
    list.messages.value.filter(({ isWaiting }) => !isWaiting).map(({ ids }) => Number(ids) - 100)

  await arrive(101, 115)
  expect([drawn(), rows.isWaiting.value]).toEqual([[6, 7, 8, 9, 10, 11, 12, 13, 14, 15], true])
  await arrive(116, 116)
  expect(drawn()).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16])

  await arrive(117, 128)
  expect(drawn()).not.toContain(17)
  vi.advanceTimersToNextFrame()
  expect([drawn().length, rows.isWaiting.value]).toEqual([28, false])
  scope.stop()
})
