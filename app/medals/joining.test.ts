import { expect, test, vi } from 'vitest'
import { getJoinConfigWeb, requestIslandJoin } from '@/core/api'
import { bus } from '@/core/bus'
import { ApiError } from '@/core/requests/http'
import { registerOpeners } from '@/core/popups/openers'
import { joinMedalIsland } from './joining'

vi.mock('@/core/api', async (original) => ({
  ...(await original<object>()),
  getJoinConfigWeb: vi.fn(),
  requestIslandJoin: vi.fn(),
}))

const refused = new ApiError({ status: -1, message: '', data: null })
const member = { uid: 5, nickName: '', avatarUrl: '' }

test.each([
  ['everybody may join', 1, { member }, true, []],
  ['somebody has to look at it first', 1, {}, false, []],
  ['the service refuses', 1, refused, false, []],
  ['nobody may join', 3, {}, false, []],
  ['an application is asked for', 2, {}, false, [7]],
  ['a test is asked for', 6, {}, false, [7]],
])('where %s', async (_, joinType, reply, isMember, cards) => {
  const shown: number[] = []
  const changes = vi.fn()
  registerOpeners({
    showIslandCard: async ({ island }) => shown.push(island.id),
    loadingMark: async () => {},
    toast: async () => {},
  })
  bus.$on('UPDATE_ISLAND_INFO', changes)
  vi.mocked(getJoinConfigWeb).mockResolvedValue({ configVO: { joinType } })
  if (reply instanceof Error) vi.mocked(requestIslandJoin).mockRejectedValue(reply)
  else vi.mocked(requestIslandJoin).mockResolvedValue(reply)

  expect(await joinMedalIsland({ id: 7, title: '云隙' })).toBe(isMember)
  expect([shown, changes.mock.calls.length]).toEqual([cards, Number(isMember)])
  bus.$off('UPDATE_ISLAND_INFO', changes)
})
