import { expect, test } from 'vitest'
import { settings } from '@/core/constants'
import { phonePageOf } from './phone-page'

test.each([
  [{ islandId: '12' }, 'island?id=12'],
  [{ islandId: '12', channelId: '0' }, 'island?id=12'],
  [{ islandId: '12', channelId: '34' }, 'island?id=12&c=34'],
  [{ islandId: '12', channelId: '34', articleId: '56' }, 'island-article?id=56'],
])('a phone sees for %o the page %s', (params, page) => {
  expect(phonePageOf(params)).toBe(`${settings.phonePagesHost}kivo/${page}`)
})
