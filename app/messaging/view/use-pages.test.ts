import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { getChannelMessages } from '@/core/api'
import type { ChannelMessage } from '@/core/types'
import { createMessageList } from './message-list'
import { usePages } from './use-pages'

vi.mock('@/core/api', async (original) => ({ ...(await original<object>()), getChannelMessages: vi.fn() }))
vi.mock('../sending', () => ({ mergeUnsentMessages: async (_: object, page: object[]) => page }))

const message = (ids: string | undefined, tk: string) =>
  ({
    ids,
    tk,
    uid: 7,
    islandId: 1,
    islandChannelId: 2,
    type: 1,
    content: tk,
    createTime: 1,
  }) as ChannelMessage

test('an own message that arrives while a page is on its way stays in the list', async () => {
  const list = createMessageList()
  const pages = effectScope().run(() =>
    usePages({
      islandId: 1,
      channelId: 2,
      list,
      markRead: () => {},
      isBlocked: () => false,
      scroll: { leaveTop() {}, release() {} },
      holdChanges: () => () => {},
    }),
  )!
  list.put(message('10', 'old'))
  list.put(message(undefined, 'mine'))

  for (const load of [() => pages.open({ isFresh: true }), () => pages.refresh(() => false)]) {
    let answer = (_page: { list: ChannelMessage[] }) => {}
    vi.mocked(getChannelMessages).mockReturnValueOnce(new Promise((give) => (answer = give)))
    const loaded = load()
    list.put(message('11', 'mine'))
    answer({ list: [message('10', 'old')] })
    await loaded
    expect(list.messages.value.map(({ content }) => content)).toEqual(['old', 'mine'])
    list.remove(({ tk }) => tk === 'mine')
    list.put(message(undefined, 'mine'))
  }
})
