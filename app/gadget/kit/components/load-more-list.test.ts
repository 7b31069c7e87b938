import { createApp, h } from 'vue'
import { expect, test, vi } from 'vitest'
import { useTokenList, type PagedList } from '@/core/requests'
import LoadMoreList from './LoadMoreList.vue'

test('a page whose rows are all taken out makes way for the next one', async () => {
  let paged!: PagedList<string>
  const box = vi.spyOn(HTMLElement.prototype, 'clientHeight', 'get').mockReturnValue(500)
  const content = vi.spyOn(HTMLElement.prototype, 'scrollHeight', 'get').mockReturnValue(1000)
  createApp({
    setup() {
      paged = useTokenList(async (token) => ({ list: [token ?? 'first'], pageToken: token ? '' : 'second' }))
      return () => h(LoadMoreList, { paged })
    },
  }).mount(document.createElement('div'))
  await paged.reload()
  expect(paged.list.value).toEqual(['first'])
  content.mockReturnValue(500)
  paged.list.value = []
  await vi.waitFor(() => expect(paged.list.value).toEqual(['second']))
  box.mockRestore()
  content.mockRestore()
})
