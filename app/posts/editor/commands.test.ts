import { Editor } from '@tiptap/core'
import { afterEach, expect, it } from 'vitest'
import { PostCommands } from './commands'
import { content } from './schema'
import { LinesAroundBoxes } from './schema/lines'
import { allInserted, insertLater } from './selection'

let editor: Editor
afterEach(() => editor.destroy())

function open(markup: string, caret: number) {
  editor = new Editor({
    element: document.createElement('div'),
    extensions: [...content, LinesAroundBoxes, PostCommands],
    content: markup,
  })
  editor.commands.setTextSelection(caret)
}
/** The document with pictures and the caret as signs. */
const shown = () => {
  editor.commands.insertContent('|')
  return editor.getHTML().replaceAll(/<figure.*?<\/figure>/g, '▣')
}

it.each([
  ['<p>ab</p>', 2, '<p>a</p>▣<p></p>▣<p>|b</p>'],
  ['<p>ab</p>', 3, '<p>ab</p>▣<p></p>▣<p>|</p>'],
  ['<p>ab</p>', 1, '<p></p>▣<p></p>▣<p>|ab</p>'],
  ['<p></p><p>a</p>', 1, '<p></p>▣<p></p>▣<p>|a</p>'],
  ['<ul><li><p>ab</p></li></ul>', 4, '<ul><li><p>a</p></li></ul>▣<p></p>▣<ul><li><p>|b</p></li></ul>'],
])('pictures put into %s at %i leave all text there, and lines to write on', (markup, caret, expected) => {
  open(markup, caret)
  editor.commands.addImage(['/1.png', '/2.png'])
  expect(shown()).toBe(expected)
})

it('what arrives late stands where it was asked for, and the caret stays where somebody writes', async () => {
  open('<p>ab</p><p>c</p>', 2)
  let arrive!: (text: string) => void
  const coming = new Promise<string>((resolve) => (arrive = resolve))
  void insertLater(editor, coming, (text) => editor.commands.insertContent(text))
  editor.commands.insertContentAt(1, 'x')
  editor.commands.setTextSelection(7)
  const isThere = allInserted(editor)
  arrive('!')
  await isThere
  expect(shown()).toBe('<p>xa!b</p><p>c|</p>')
})
