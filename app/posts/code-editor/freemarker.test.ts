import { StringStream } from '@codemirror/language'
import { expect, it } from 'vitest'
import { freemarker, type TemplateSyntax } from './freemarker'

/** The tokens of some lines, each with its style. */
function read(text: string, syntax?: TemplateSyntax) {
  const { startState, token } = freemarker(syntax)
  const state = startState()
  return text.split('\n').flatMap((line) => {
    const stream = new StringStream(line, 2, 2)
    const tokens: string[] = []
    while (!stream.eol()) {
      stream.start = stream.pos
      const style = token(stream, state)
      if (stream.current().trim()) tokens.push(`${stream.current()} ${style ?? ''}`.trim())
    }
    return tokens
  })
}

it.each([
  ['<#if x gt 1>', ['< tag', '#if keyword', 'x variable-2', 'gt operator', '1 number', '> tag']],
  ['a</#if>b', ['a', '< tag', '/ tag', '#if keyword', '> tag', 'b']],
  ['${user.name}', ['${ keyword', 'user variable-2', '. operator', 'name variable-3', '} keyword']],
  ['${data.名称}', ['${ keyword', 'data variable-2', '. operator', '名称 variable-3', '} keyword']],
  ['<#if 等级 gt 1>', ['< tag', '#if keyword', '等级 variable-2', 'gt operator', '1 number', '> tag']],
  ['${a?html}!', ['${ keyword', 'a variable-2', '? operator', 'html builtin', '} keyword', '!']],
  ['${.now}', ['${ keyword', '.now keyword', '} keyword']],
  ['<#-- note -->x', ['<#-- note --> comment', 'x']],
  ['<#-- two\nlines -->x', ['<#-- two comment', 'lines --> comment', 'x']],
  [
    '<@card title="a\\"b" />',
    ['< tag', '@card keyword', 'title attribute', '= operator', '"a\\"b" string', '/ tag', '> tag'],
  ],
  [
    '<#list items as item>',
    ['< tag', '#list keyword', 'items variable-2', 'as keyword', 'item variable-2', '> tag'],
  ],
  // An interpolation within a tag leaves the tag open.
  [
    '<#assign a=${b}><b>',
    ['< tag', '#assign keyword', 'a variable-2', '= operator', '${ keyword'].concat([
      'b variable-2',
      '} keyword',
      '> tag',
      '<b>',
    ]),
  ],
  [
    '<#noparse>${a}</#noparse>${b}',
    ['<#noparse> keyword', '${a}', '</#noparse> keyword'].concat(['${ keyword', 'b variable-2', '} keyword']),
  ],
])('reads %s', (text, tokens) => expect(read(text)).toEqual(tokens))

it('reads tags in square brackets in their place', () => {
  const syntax = { tagSyntax: 2 } as const
  expect(read('[#if x]', syntax)).toEqual(['[ tag', '#if keyword', 'x variable-2', '] tag'])
  expect(read('<#if x>', syntax)).toEqual(['<#if x>'])
})
