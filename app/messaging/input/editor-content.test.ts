import { expect, it, vi } from 'vitest'
import { mentionOffsets, tokenText, visibleText } from './editor-content'
import { channelMarkup, contentWithNames, mentionMarkup, messageMarkup, textMarkup } from './mention-markup'

const ISLAND = 7
const editorWith = (markup: string) => Object.assign(document.createElement('div'), { innerHTML: markup })

it('reads what the editor holds', () => {
  const member = mentionMarkup(1, 5, '月亮😄')
  const editor = editorWith(`hi ${member} ${textMarkup('😆')}<br>${channelMarkup(9, '大厅')}`)
  expect(visibleText(editor)).toBe('hi @月亮😄 😆\n#大厅')
  expect(tokenText(editor)).toBe('hi <@!5> 😆\n<#9>')
  expect(mentionOffsets(editor, ISLAND)).toEqual({
    mentionTargetsJson: '[{"s":3,"l":5,"mentionTargetId":"5","mentionTargetType":"1"}]',
    hashtagJson: `[{"s":12,"l":3,"t":1,"u":"kivolive://channel?id=9&islandId=${ISLAND}"}]`,
  })
  expect(tokenText(editorWith(['2', '3', '4'].map((type) => mentionMarkup(+type, 8, 'x')).join('')))).toBe(
    '<@&8><@all><@online>',
  )
  // Earlier versions kept lines as blocks in their drafts.
  expect(tokenText(editorWith(`a<div>${member}</div><div><br></div><div>b</div>`))).toBe('a\n<@!5>\n\nb')
})

const lists = {
  mentionUsers: [{ uid: 5, nickName: '<b>月亮' }],
  mentionRoles: [],
  mentionChannels: [{ id: 9, title: '大厅' }],
}

it.each([
  ['hi <@!5> <#9>!', 'hi @<b>月亮 #大厅!'],
  ['<@all><@online>', '@所有人@在线成员'],
  ['<@&3> <@!6> <#4>', '@身份组已删除 @用户不存在 #频道已删除'],
  ['a & b <i>\n&amp;', 'a & b <i>\n&amp;'],
])('shows %s again for an edit and reads it back unchanged', (content, named) => {
  const message = { content, ver: 4, ...lists }
  expect(contentWithNames(message, 0)).toBe(named)
  expect(tokenText(editorWith(messageMarkup(message, 0)))).toBe(content)
})

it('shows a message without tokens again, and reads its mentions back', () => {
  const message = {
    ver: 0,
    content: 'yo @月亮 in #大厅',
    mentionTargetsJson: '[{"s":3,"l":3,"mentionTargetId":"5","mentionTargetType":"1"}]',
    hashtagJson: `[{"s":10,"l":3,"t":1,"u":"kivolive://channel?id=9&islandId=${ISLAND}"}]`,
  }
  const editor = editorWith(messageMarkup(message, 0))
  expect(editor.querySelectorAll('span')).toHaveLength(2)
  expect({ ...mentionOffsets(editor, ISLAND), content: visibleText(editor), ver: 0 }).toEqual(message)
  vi.spyOn(console, 'error').mockImplementation(() => {})
  expect(visibleText(editorWith(messageMarkup({ ...message, hashtagJson: '{' }, 0)))).toBe(message.content)
})
