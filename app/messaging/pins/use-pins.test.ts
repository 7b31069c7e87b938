import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { getTopMessages, getTopMessagesContent, ISLAND_MQTT_SUB_TYPE } from '@/core/api'
import { bus } from '@/core/bus'
import { keptPins } from '@/core/messages/kept-pins'
import { store } from '@/core/store'
import type { ChannelMessage, MqttMessage, TopMessageInfo } from '@/core/types'
import { usePins } from './use-pins'

vi.mock('@/core/api', async (original) => ({
  ...(await original<object>()),
  getTopMessages: vi.fn(),
  getTopMessagesContent: vi.fn(),
}))

const message = (id: number) =>
  ({ ids: String(id), uid: 8, islandId: 1, islandChannelId: 2, type: 1, createTime: id }) as ChannelMessage

test('a pinned message that is withdrawn while the list is on its way goes', async () => {
  store.commit('SET_USER', { user: { uid: 7, nickName: '', avatarUrl: '' }, uid: 7, token: '' })
  let pinned = [message(1), message(2), message(3)]
  const withdraw = (id: number) => (pinned = pinned.filter(({ ids }) => ids !== String(id)))
  vi.mocked(getTopMessagesContent).mockImplementation(async () => ({
    count: pinned.length,
    topMessage: pinned[0],
    topStatus: 1,
  }))
  let answer = () => {}
  vi.mocked(getTopMessages)
    .mockImplementationOnce(async () => {
      const list = pinned
      await new Promise<void>((give) => (answer = give))
      return { list, hasMore: false, context: '' }
    })
    .mockImplementation(async () => ({ list: pinned, hasMore: false, context: '' }))

  const scope = effectScope()
  const { pages } = scope.run(() => usePins({ islandId: 1, channelId: 2, locateMsg: async () => {} }))!
  const shown = () => pages.list.value.map(({ ids }) => Number(ids))
  await vi.waitFor(() => expect(getTopMessages).toHaveBeenCalledOnce())
  withdraw(1)
  const subType = ISLAND_MQTT_SUB_TYPE.delete_chat
  bus.$emit('MQTT_CHANNEL_MESSAGE_ARRIVED', { baseType: 3, subType, msg: message(1) } as MqttMessage)
  answer()
  await vi.waitFor(() => expect(shown()).toEqual([2, 3]))
  scope.stop()
})

test('an island that opens asks for its pins once before it is followed, and once after', async () => {
  vi.mocked(getTopMessagesContent)
    .mockReset()
    .mockResolvedValue({ count: 0, topStatus: 0 } as TopMessageInfo)
  const open = () => usePins({ islandId: 1, channelId: 2, locateMsg: async () => {} })
  await keptPins.read(2)
  const scope = effectScope()
  scope.run(open)
  expect(getTopMessagesContent).toHaveBeenCalledTimes(1)
  bus.$emit('MQTT_TOPIC_SUBSCRIBED')
  expect(getTopMessagesContent).toHaveBeenCalledTimes(2)
  scope.stop()
  // Opened again within the island, the channel asks for pins that have changed.
  const again = effectScope()
  again.run(open)
  expect(getTopMessagesContent).toHaveBeenCalledTimes(3)
  again.stop()
})
