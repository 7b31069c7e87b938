import { effectScope } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { beforeEach, expect, it, vi } from 'vitest'
import { getIslandInfoByGNo } from '@/core/api'
import { navigation, setRouter } from '@/core/page/navigation'
import { registerOpeners } from '@/core/popups/openers'
import { savedSettings } from '@/core/storage'
import { useGroupSearch } from './web-home'

vi.mock('@/core/api', async (original) => ({ ...(await original<object>()), getIslandInfoByGNo: vi.fn() }))

const component = { render: () => null }
const seen: string[] = []
const island = { id: 7, title: '岛', status: 0, defaultChannelId: 70 }

beforeEach(() => {
  seen.length = 0
  localStorage.clear()
  vi.mocked(getIslandInfoByGNo).mockReset()
  setRouter(createRouter({ history: createMemoryHistory(), routes: [{ path: '/:rest(.*)*', component }] }))
  registerOpeners({
    toast: async ({ message }) => void seen.push(message),
    showIslandCard: async (options) => void seen.push(`card ${options.island.id}`),
  })
})

async function searchFor(text: string, reply?: object) {
  vi.mocked(getIslandInfoByGNo).mockResolvedValue(reply as never)
  const { query, search } = effectScope().run(useGroupSearch)!
  query.value = text
  await search()
  expect(query.value).toBe(text)
  return [...seen, navigation.current.path]
}

it.each([
  ['', undefined, ['请输入正确的群号', '/']],
  ['abc', undefined, ['请输入正确的群号', '/']],
  ['1', { isMember: false }, ['该群不存在', '/']],
  ['1', { island: { ...island, status: -1 }, isMember: true }, ['该群已解散', '/']],
  ['1', { island, isMember: false }, ['card 7', '/']],
  ['1', { island, isMember: true }, ['/channel/7/70']],
])('a search for "%s" that finds %j ends with %j', async (text, reply, end) => {
  expect(await searchFor(text, reply)).toEqual(end)
  expect(getIslandInfoByGNo).toHaveBeenCalledTimes(reply ? 1 : 0)
})

it('takes a member to the channel that was read last, with the number as it was typed', async () => {
  savedSettings.setLastSelectedTextChannelId(7, 72)
  expect(await searchFor(' 145870 ', { island, isMember: true })).toEqual(['/channel/7/72'])
  expect(getIslandInfoByGNo).toHaveBeenCalledWith({ gNo: ' 145870 ' })
})
