import { expect, it } from 'vitest'
import { channelMarkup, mentionMarkup, textMarkup } from '@/widgets/editor'
import { readComment } from './payload'
import { complaintAbout } from './use-picture'

it('a comment tells where its names stand in the trimmed text, whatever text looks like them', () => {
  const editor = Object.assign(document.createElement('div'), {
    innerHTML: `  @a 😄 ${textMarkup('<b>&amp;')} ${mentionMarkup(1, 5, 'a')}&nbsp;<br>${channelMarkup(9, '大厅')} `,
  })
  const { content, mentionTargetsJson, hashtagJson } = readComment(editor, 7)
  expect(content).toBe('@a 😄 <b>&amp; @a\u00a0\n#大厅')
  const [mention] = JSON.parse(mentionTargetsJson) as Record<string, unknown>[]
  expect(mention).toEqual({
    s: 15,
    l: 2,
    mentionTargetId: '5',
    mentionTargetType: '1',
    userOrChannelId: '5',
    userOrChannelStart: 15,
    userOrChannelLength: 2,
  })
  const [channel] = JSON.parse(hashtagJson) as Record<string, unknown>[]
  expect(channel).toEqual({
    s: 19,
    l: 3,
    t: 2,
    mentionType: 2,
    u: 'kivolive://channel?id=9&islandId=7',
    userOrChannelId: '9',
    userOrChannelStart: 19,
    userOrChannelLength: 3,
  })
})

it.each([
  ['a.png', 5_242_880, undefined],
  ['a.png', 5_242_881, '图片大小超出限制'],
  ['a.PNG', 1, '图片格式不正确'],
  ['png', 1, '图片格式不正确'],
])('a picture %s of %i bytes', (name, size, complaint) => {
  expect(complaintAbout({ name, size })).toBe(complaint)
})
