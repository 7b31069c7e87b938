import { effectScope, type EffectScope } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { getDiscoveryIslands, searchDiscoveryIslands } from '@/core/api'
import { setRouter } from '@/core/page/navigation'
import { ApiError } from '@/core/requests/http'
import { useDiscovery } from './use-discovery'

vi.mock('@/core/api', async (original) => ({
  ...(await original<object>()),
  getDiscoveryIslands: vi.fn(),
  searchDiscoveryIslands: vi.fn(),
}))

setRouter(createRouter({ history: createMemoryHistory(), routes: [] }))

const page = (pageIndex: number, pageCount = 3) => ({
  list: [{ id: pageIndex, title: `page ${pageIndex}` }],
  page: { pageIndex, pageCount },
})
const asked = () => vi.mocked(searchDiscoveryIslands).mock.calls.map(([{ query, p }]) => [query, p])

let scope: EffectScope
let discovery: ReturnType<typeof useDiscovery>
const titles = () => discovery.islands.value.map(({ title }) => title)

beforeEach(async () => {
  vi.clearAllMocks()
  vi.mocked(getDiscoveryIslands).mockResolvedValue({ ...page(1), list: [{ id: 50, title: 'recommended' }] })
  vi.mocked(searchDiscoveryIslands).mockImplementation(async ({ p = 1 }) => page(p))
  scope = effectScope()
  discovery = scope.run(() => useDiscovery(() => {}))!
  await vi.waitFor(() => expect(titles()).toEqual(['recommended']))
})
afterEach(() => scope.stop())

it('goes on after the last page that came, and a new search starts at the first', async () => {
  discovery.query.value = 'a'
  await discovery.search()
  vi.mocked(searchDiscoveryIslands).mockRejectedValueOnce(new ApiError({ err: new Error('cut') }))
  await discovery.more()
  await discovery.more()
  await discovery.more()
  await discovery.more()
  expect(titles()).toEqual(['page 1', 'page 2', 'page 3'])
  expect([discovery.hasMore.value, discovery.isComplete.value]).toEqual([false, true])
  discovery.query.value = 'b'
  await discovery.search()
  expect(asked()).toEqual([
    ['a', 1],
    ['a', 2],
    ['a', 2],
    ['a', 3],
    ['b', 1],
  ])
})

it('asks for an empty text too, but not for more of it', async () => {
  await discovery.search()
  expect([asked(), titles()]).toEqual([[['', 1]], ['page 1']])
  expect([discovery.hasMore.value, discovery.isComplete.value]).toEqual([false, false])
})

it('drops the reply to an older search and to one that was cleared', async () => {
  const replies: ((reply: ReturnType<typeof page>) => void)[] = []
  vi.mocked(searchDiscoveryIslands).mockImplementation(() => new Promise((resolve) => replies.push(resolve)))
  const searches = ['a', 'b'].map((text) => {
    discovery.query.value = text
    return discovery.search()
  })
  replies[1]!(page(2))
  replies[0]!(page(1))
  await Promise.all(searches)
  expect(titles()).toEqual(['page 2'])
  discovery.clear()
  expect(titles()).toEqual(['recommended'])
})
