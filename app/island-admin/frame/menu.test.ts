import { expect, test } from 'vitest'
import { POPUP_AUTH_TYPE } from '@/core/constants'
import { PERMISSION } from '@/core/permission'
import { managementMenu } from './menu'

const { CHANNEL, ISLAND } = POPUP_AUTH_TYPE
const titles = (type: number, right: number, viewer: { isOwner?: boolean; hasBusiness?: boolean } = {}) =>
  managementMenu(type, {
    permission: right.toString(16),
    isOwner: false,
    hasBusiness: false,
    ...viewer,
  }).flatMap(({ items }) => items.map(({ title }) => title))

test('who only manages roles sees only the rights of a channel', () => {
  expect(titles(CHANNEL, PERMISSION.MANAGE_ROLES)).toEqual(['权限设置'])
})

test('an administrator sees all of an island but what belongs to its owner', () => {
  const seen = titles(ISLAND, PERMISSION.ADMINISTRATOR)
  expect(seen).toHaveLength(15)
  for (const own of ['频道订阅包', '解散', '群账户']) expect(seen).not.toContain(own)
  expect(titles(ISLAND, PERMISSION.ADMINISTRATOR, { isOwner: true, hasBusiness: true })).toHaveLength(18)
})

test('who only manages emoji sees their page, and nothing without a right', () => {
  expect(titles(ISLAND, PERMISSION.MANAGE_EMOJIS)).toEqual(['表情包管理'])
  expect(titles(ISLAND, 0)).toEqual([])
})
