import { createApp, h } from 'vue'
import { expect, test, vi } from 'vitest'
import { bus } from '@/core/bus'
import type { ChatMessage } from '@/core/types'
import { toViewMessage } from '../item'
import { toListed } from './message'
import SystemMsgContent from './SystemMsgContent.vue'
import ZuMsgItem from './ZuMsgItem.vue'

test.each([
  ['below the text that it comes with', 1, '你好注意'],
  ['alone in a message of the system', 5, '注意'],
])('a notice of the service shows %s', (_, chatMsgType, shown) => {
  const systemNotice = { content: '<b>注意</b>' }
  const chat = {
    id: 1,
    chatMsgType,
    content: '你好',
    senderUid: 8,
    createTime: 0,
    systemNotice,
  } as ChatMessage
  const root = document.createElement('div')
  const app = createApp({ render: () => h(ZuMsgItem, { item: toViewMessage(toListed(chat)), toUid: 8 }) })
  app.mount(root)
  expect([...root.querySelectorAll('.msg-content')].map((part) => part.textContent).join('')).toBe(shown)
  app.unmount()
})

test('a link in a notice leads wherever links of other messages lead', () => {
  const root = document.body.appendChild(document.createElement('div'))
  const content = '<b>新的</b><a href="kivolive://articleDetail?id=5">帖子</a>'
  const app = createApp({ render: () => h(SystemMsgContent, { content }) })
  app.mount(root)
  const open = vi.fn()
  bus.$on('EVENTBUT_OPEN_POPUP_QUICK_VIEW', open)
  root.querySelector('a')!.click()
  expect(open).toHaveBeenCalledExactlyOnceWith(expect.objectContaining({ articleId: '5' }))
  bus.$off('EVENTBUT_OPEN_POPUP_QUICK_VIEW', open)
  app.unmount()
})
