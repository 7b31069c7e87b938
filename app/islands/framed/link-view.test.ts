import { createApp, h, nextTick, shallowRef } from 'vue'
import { expect, test, vi } from 'vitest'
import type { Channel } from '@/core/types'
import { toast } from '@/core/utils/feedback'
import LinkView from './LinkView.vue'

vi.mock('@/core/utils/feedback', () => ({ toast: vi.fn() }))

test('the reader hears that a link is invalid, also when a manager has just changed it', async () => {
  const channel = shallowRef({ id: 1, jumpUrl: 'https://a.example' } as Channel)
  const app = createApp({ render: () => h(LinkView, { channel: channel.value }) }).directive('tips', {})
  app.mount(document.createElement('div'))
  expect(toast).not.toHaveBeenCalled()
  channel.value = { ...channel.value, jumpUrl: 'http://a.example' }
  await nextTick()
  expect(vi.mocked(toast).mock.calls).toEqual([['无效的频道链接']])
  app.unmount()
})
