import { expect, it } from 'vitest'
import { mentionOffsets, tokenText, visibleText } from './editor-content'
import { channelMarkup, mentionMarkup, textMarkup } from './markup'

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
