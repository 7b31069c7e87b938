import { beforeEach, expect, it } from 'vitest'
import { CONTEXT_MENU_KIND } from '@/core/constants'
import { ADMINISTRATOR, VIEW_CHANNEL } from '@/core/permission'
import { store } from '@/core/store'
import type { PointsConfig } from '@/core/types'
import { upperContextMenu } from './author-menu'

const ISLAND = 7
const ME = 1
const hex = (bits: number) => bits.toString(16)
const { CONTEXT_MENU_CURRENCY_MANAGE, CONTEXT_MENU_MANAGE_MEMBERS, CONTEXT_MENU_SET_BLACK } =
  CONTEXT_MENU_KIND

beforeEach(() => {
  store.state.island.island = { id: ISLAND }
  store.state.island.pointsConfig = {
    open: 1,
    pointName: '贝壳',
    attr: { enabledTransfer: true },
  } as PointsConfig
})

interface Reader {
  reader?: number
  author?: number
  member?: boolean
  islandId?: number
  bits?: number
}

it.each<[string, Reader, string[]]>([
  [
    'an administrator with another member',
    { bits: ADMINISTRATOR },
    [
      '个人主页',
      '修改群昵称',
      '贝壳转账',
      CONTEXT_MENU_CURRENCY_MANAGE,
      '身份组',
      CONTEXT_MENU_MANAGE_MEMBERS,
      CONTEXT_MENU_SET_BLACK,
      '投诉',
    ],
  ],
  [
    'an administrator with the own post',
    { author: ME, bits: ADMINISTRATOR },
    ['个人主页', '修改群昵称', CONTEXT_MENU_CURRENCY_MANAGE, '身份组'],
  ],
  [
    'an administrator with somebody who has left',
    { member: false, bits: ADMINISTRATOR },
    ['个人主页', '贝壳转账', CONTEXT_MENU_CURRENCY_MANAGE, CONTEXT_MENU_SET_BLACK, '投诉'],
  ],
  ['a member', {}, ['个人主页', '贝壳转账', CONTEXT_MENU_SET_BLACK, '投诉']],
  ['a member in another island', { islandId: 8 }, ['个人主页', CONTEXT_MENU_SET_BLACK, '投诉']],
  ['a signed-out reader', { reader: 0 }, ['个人主页', '贝壳转账', CONTEXT_MENU_SET_BLACK]],
])('%s', (_, { reader = ME, author = 2, member = true, islandId = ISLAND, bits = VIEW_CHANNEL }, entries) => {
  store.state.user.user.uid = reader
  const menu = upperContextMenu({
    author: { uid: author, nickName: 'a', avatarUrl: '', islandId, member },
    openCard: () => {},
    permission: hex(bits),
  })
  expect(menu.map((entry) => typeof entry === 'object' && (entry.title ?? entry.type))).toEqual(entries)
})
