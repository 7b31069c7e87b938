import { expect, test } from 'vitest'
import { SHARE_TYPE } from '@/core/constants'
import { formatShareStr, widgetAddress } from './share-text'

const shared = {
  inviter: 'A',
  islandTitle: 'B',
  channelTitle: 'C',
  articleTitle: 'T',
  articleUser: 'U',
  copyLink: 'L',
}

test.each([
  [SHARE_TYPE.ISLAND, 'web_qq', 'A 邀请你加入Kivo群 B L'],
  [SHARE_TYPE.CHANNEL, 'kivo_island', 'A 邀请你加入频道 C L 来源：Kivo - B'],
  [SHARE_TYPE.ARTICLE, 'kivo_chat', '【T】- U L 来源：Kivo - B'],
  [SHARE_TYPE.ARTICLE, 'web_copy', 'L'],
  [SHARE_TYPE.GADGET, 'kivo_island', ''],
])('a shared %s says to %s: %s', (type, client, text) => {
  expect(formatShareStr(client, { ...shared, type })).toBe(text)
})

test('a post that is read from elsewhere names its own island', () => {
  const post = { ...shared, type: SHARE_TYPE.ARTICLE, articleIslandTitle: 'D' }
  expect(formatShareStr('kivo_chat', post)).toBe('【T】- U L 来源：Kivo - D')
})

test('a title cannot add to the address of the embedded page', () => {
  expect(widgetAddress('https://kit.example/', 7, 'a&iid=8#')).toBe(
    'https://kit.example/widget?iid=7&iname=a%26iid%3D8%23',
  )
})
