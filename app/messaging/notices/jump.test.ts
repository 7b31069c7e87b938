import { beforeEach, expect, it, vi } from 'vitest'
import { bus } from '@/core/bus'
import { navigation } from '@/core/page/navigation'
import { registerOpeners } from '@/core/popups/openers'
import { followNotice } from './jump'

const { endpoint } = vi.hoisted(() => ({ endpoint: { url: '' } }))
vi.mock('@/core/api', async (original) => ({
  ...(await original<object>()),
  getIslandInfo: async () => ({ island: { id: 7, defaultChannelId: 8 } }),
  getGadgetEndpoint: async () => endpoint,
}))
const happened: unknown[] = []
vi.spyOn(navigation, 'push').mockImplementation(async (to) => void happened.push(to))
vi.spyOn(navigation, 'current', 'get').mockReturnValue({} as typeof navigation.current)
vi.spyOn(bus, '$emit').mockImplementation((...event) => void happened.push(event))
registerOpeners({ downloadApp: async () => void happened.push('download') })

beforeEach(() => {
  happened.length = 0
  endpoint.url = 'https://pages.example/lottery.html#/'
})

const article = (articleId?: string, commentId?: string) => [
  'EVENTBUT_OPEN_POPUP_QUICK_VIEW',
  { type: 1, articleId, commentId },
]
const frame = (place: string) => [
  'EVENTBUS_OPEN_GADGET_FRAME',
  { url: `${location.origin}/gadget/lottery.html#/${place}` },
]

it.each([
  ['kivolive://articleDetail?id=3&commentId=4', article('3', '4')],
  ['kivolive://articleCommentDetail?articleId=3&id=4', article('3', '4')],
  ['kivolive://island?id=7', '/channel/7/8'],
  ['kivolive://island', undefined],
  ['kivolive://gadget/4', frame('')],
  ['kivolive://gadget/4?path=detail', frame('detail')],
  ['kivolive://gadget/4?path=detail&id=5&from=a', frame('detail?id=5&from=a')],
  ['kivolive://gadget/4?id=5', frame('?id=5')],
  ['kivolive://poapDetail?id=9', ['SWITCH_POPUPDIGITAL', 'detail', '9']],
  ['kivolive://channel?id=2&islandId=1&start=6', '/channel/1/2?start=6'],
  ['kivolive://personalPage?id=1', 'download'],
  ['https://example.com/kivo', undefined],
  [undefined, undefined],
])('%s leads to %j', async (link, place) => {
  await followNotice(link)
  expect(happened).toEqual(place === undefined ? [] : [place])
})

it('a gadget without a page of its own needs the phone', async () => {
  endpoint.url = 'https://pages.example/other'
  await followNotice('kivolive://gadget/5')
  expect(happened).toEqual(['download'])
})
