import { effectScope, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { fetchConversationId, getChatMessages, syncConversationRead } from '@/core/api'
import { bus } from '@/core/bus'
import { store } from '@/core/store'
import type { ChatMessage } from '@/core/types'
import { useChat } from './use-chat'

vi.mock('@/core/api', async (original) => ({
  ...(await original<object>()),
  fetchConversationId: vi.fn(),
  getChatMessages: vi.fn(),
  syncConversationRead: vi.fn(async () => ({})),
}))
vi.mock('../sending', () => ({ mergeUnsentMessages: async (_: object, page: object[]) => page }))
vi.mock('../view/local-files', () => ({ showLocalFiles() {} }))
vi.mock('../view/use-page-triggers', () => ({ AHEAD: 0, usePageTriggers() {} }))
vi.mock('../view/use-list-scroll', () => ({
  useListScroll: () => ({ isAtEnd: ref(true), isFarFromEnd: ref(false), leaveTop() {}, toEnd() {} }),
}))

const [ME, FRIEND] = [7, 8]
const message = (id: number, senderUid: number, createTime: number) =>
  ({ id, tk: `${senderUid}`, conversationId: 1, senderUid, createTime, chatMsgType: 1 }) as ChatMessage

test('an own message that went out late does not leave unread what came before it', async () => {
  store.commit('SET_USER', { user: { uid: ME, nickName: '', avatarUrl: '' }, uid: ME, token: '' })
  store.commit('UPDATE_IS_FOCUS', true)
  vi.mocked(fetchConversationId).mockResolvedValue({
    conversationId: 1,
    otherNickName: '',
    otherAvatarUrl: '',
  })
  vi.mocked(getChatMessages).mockResolvedValueOnce({ list: [] })
  const noElement = ref(null)
  const elements = { listElement: noElement, content: noElement, upper: noElement }
  const scope = effectScope()
  const chat = scope.run(() => useChat({ toUid: FRIEND, islandId: '', isOnShow: () => true, ...elements }))!
  await vi.waitFor(() => expect(chat.pages.state).toBe('ready'))

  chat.receive({ ...message(0, ME, 100), id: undefined } as unknown as ChatMessage)
  vi.mocked(getChatMessages).mockResolvedValueOnce({ list: [message(20, FRIEND, 200), message(21, ME, 300)] })
  bus.$emit('MQTT_RECONNECTED_AFTER_LOSS')
  await vi.waitFor(() =>
    expect(syncConversationRead).toHaveBeenLastCalledWith({ conversationId: 1, lastTimestamp: 300 }),
  )
  scope.stop()
})
