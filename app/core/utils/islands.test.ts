import { beforeEach, expect, test, vi } from 'vitest'
import { getGadgetEndpoint, reportArticleRead } from '../api'
import { bus } from '../bus'
import { host } from '../host'
import { setRouter } from '../page/navigation'
import { registerOpeners } from '../popups/openers'
import { jsonStorage } from '../storage'
import { store } from '../store'
import type { Channel } from '../types'
import { openGadget } from './gadgets'
import { articleReportRead, getAuthMap, getChannelFromGroup, sortChannelList } from './islands'

vi.mock('../api', async (original) => ({
  ...(await original<object>()),
  getGadgetEndpoint: vi.fn(),
  reportArticleRead: vi.fn(),
}))

const done: string[] = []
const push = vi.fn(async (to: string) => void done.push(`route ${to}`))
setRouter({ push, currentRoute: { value: { fullPath: '/' } } } as never)
registerOpeners({ toast: async ({ message }) => void done.push(`toast ${message}`) })
vi.spyOn(host, 'openExternal').mockImplementation((url) => void done.push(`system ${url}`))
bus.$on('EVENTBUS_OPEN_GADGET_FRAME', ({ url }) => done.push(`frame ${url}`))

beforeEach(() => {
  done.length = 0
  localStorage.clear()
  vi.mocked(reportArticleRead).mockReset()
})

const redirect = 'https://gadget.example/url_redirect.html?url=https%3A%2F%2Fexample.com%2Fapp&nav=0'
const page = 'https://gadget.example/v2/vote.html#/detail?x=1'
const frame = `frame ${location.origin}/gadget`

test.each([
  [{ gadgetId: 37 }, page, false, 'toast 暂不支持该应用'],
  [{ gadgetId: 5 }, page, false, `${frame}/vote.html#/detail?islandId=7`],
  [{ gadgetId: 6, jumpUrl: 'kivolive://handbooklist' }, '', false, `${frame}/handbook.html#/?islandId=7`],
  [{ gadgetId: 8 }, '', false, 'toast 暂不支持该应用'],
  [{ gadgetId: 9 }, redirect, false, 'route /channel/7/gadget/9'],
  [{ gadgetId: 9 }, redirect, true, 'system https://example.com/app'],
])('the gadget %j at %s (outside: %s) opens as %s', async (gadget, url, openOutside, result) => {
  vi.mocked(getGadgetEndpoint).mockResolvedValue({ url })
  await openGadget({ islandId: 7, ...gadget }, openOutside)
  expect(done).toEqual([result])
})

test('channels follow their groups; those of unknown groups are left out', () => {
  const list = [
    { id: 1, groupId: 20, sort: 2 },
    { id: 2, groupId: 10, sort: 1 },
    { id: 3, groupId: 0, sort: 5 },
    { id: 4, groupId: 20, sort: 1 },
    { id: 5, groupId: 99, sort: 1 },
  ]
  expect(sortChannelList({ groupList: [{ id: 20 }, { id: 10 }], list }).map(({ id }) => id)).toEqual([
    3, 4, 1, 2,
  ])
})

test('a gadget is never taken for the channel of the same id', () => {
  const channel = { id: 2, islandId: 1, title: 'channel' } as Channel
  const channelList = [{ id: 2, gadgetId: 9, gadgetName: 'vote' }, channel]
  store.commit('UPDATE_GROUP_LIST', [{ id: 0, title: '', channelList }])
  expect(getChannelFromGroup({ channelId: 2 })).toEqual(channel)
})

test('a read post is reported again after 6 minutes, a failed report at the next reading', async () => {
  vi.useFakeTimers()
  vi.mocked(reportArticleRead).mockRejectedValueOnce(new Error('offline'))
  for (const minutes of [0, 0, 5, 2]) {
    vi.advanceTimersByTime(minutes * 60_000)
    await articleReportRead(9)
  }
  expect(reportArticleRead).toHaveBeenCalledTimes(3)
  vi.useRealTimers()
})

test('the newest read reports are remembered, and not those of years', async () => {
  const old = Object.fromEntries(Array.from({ length: 1000 }, (_, index) => [`9${index}`, index]))
  jsonStorage.set('STORAGE_ARTICLEID_REPORT_READ', old)
  await articleReportRead(5)
  const kept = jsonStorage.get<object>('STORAGE_ARTICLEID_REPORT_READ')!
  expect(Object.keys(kept)).toHaveLength(1000)
  expect(kept).toHaveProperty('5')
  expect(kept).not.toHaveProperty('90')
})

test('setting bits have names', () => {
  expect(getAuthMap(1 + 8)).toMatchObject({ member: true, channel: false, atAll: true, channelRead: true })
})
