import { expect, test } from 'vitest'
import { ISLAND_CMT_TYPE as type } from '../api'
import type { ChannelMessage } from '../types'
import { visibleContent } from './visible-content'

const WITHHELD = '该消息已被屏蔽'
const NOT_DRAWN = '[新消息] 请使用手机Kivo查看'

test.each<[string, Partial<ChannelMessage>, text: string, hasPicture: boolean, instead: string]>([
  ['a text', { type: type.text, content: 'hi' }, 'hi', false, ''],
  ['a message that names no kind', { content: 'hi' }, 'hi', false, ''],
  ['an empty text', { type: type.text }, '', false, ''],
  ['a picture', { type: type.pic }, '', true, ''],
  ['a video with words', { type: type.video, content: 'hi' }, 'hi', true, ''],
  ['a forward', { type: type.repost }, '', false, ''],
  ['a notice of the system', { type: type.system }, '', false, ''],
  ['an unknown kind', { type: type.unknown }, '', false, NOT_DRAWN],
  ['a kind of tomorrow', { type: 12 }, '', false, NOT_DRAWN],
  ['a kind of tomorrow with words', { type: 12, content: 'hi' }, 'hi', false, ''],
  ['a withheld text', { type: type.text, content: 'hi', violation: 1 }, '', false, WITHHELD],
  ['a withheld picture', { type: type.pic, violation: 2 }, '', false, WITHHELD],
  ['a withheld video', { type: type.video, violation: -1 }, '', false, WITHHELD],
  ['a withheld file', { type: type.file, content: '文件违规', violation: 1 }, '', false, '文件违规'],
  ['a withheld file without a reason', { type: type.file, violation: 1 }, '', false, WITHHELD],
  ['a withheld unknown kind', { type: 12, content: 'hi', violation: 1 }, '', false, WITHHELD],
  ['the withheld words of a forward', { type: type.repost, content: 'hi', violation: 1 }, '', false, ''],
])('what may be told of %s', (_, message, text, hasPicture, instead) => {
  expect(visibleContent(message)).toEqual({ text, hasPicture, instead })
})
