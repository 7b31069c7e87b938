import { ensureSyntaxTree } from '@codemirror/language'
import { EditorState } from '@codemirror/state'
import { expect, it } from 'vitest'
import { freemarkerMixed } from './template-language'

const language = freemarkerMixed()
const open = (doc: string) => EditorState.create({ doc, extensions: language })

/** Every node of the HTML with its place. */
function nodes(state: EditorState) {
  const found: string[] = []
  ensureSyntaxTree(state, state.doc.length, 10_000)!.iterate({
    enter: ({ name, from, to }) => void found.push(`${name} ${from}-${to}`),
  })
  return found
}

it('reads the HTML as if the template code were not there', () => {
  const state = open('<div <#if x>hidden</#if> class="a ${b}"><#if y></div></#if>')
  const names = nodes(state).map((node) => node.split(' ')[0])
  expect(names.filter((name) => ['Element', 'CloseTag', 'AttributeName'].includes(name!))).toEqual([
    'Element',
    'AttributeName',
    'AttributeName',
    'CloseTag',
  ])
  expect(names).not.toContain('⚠')
})

it('after each change it knows what reading all anew would tell', () => {
  const doc = `<ul>\n  <#list a as b>\n    <li class="\${b}">x</li>\n  </#list>\n</ul>\n`.repeat(30)
  const edits: [from: number, to: number, insert: string][] = [
    [5, 5, '<#-- '],
    [700, 700, ' -->'],
    [300, 420, ''],
    [10, 10, '\n\n<p>'],
    [900, 900, '<#noparse>'],
    [900, 910, ''],
    [0, 12, '${'],
  ]
  let state = open(doc)
  nodes(state)
  for (const [from, to, insert] of edits) {
    state = state.update({ changes: { from, to, insert } }).state
    expect(nodes(state)).toEqual(nodes(open(state.doc.toString())))
  }
})
