import { Editor } from '@tiptap/core'
import { afterEach, expect, it } from 'vitest'
import { PostCommands } from './commands'
import { content } from './schema'
import { LinesAroundBoxes } from './schema/lines'
import { allInserted, insertLater } from './selection'

let editor: Editor
afterEach(() => editor.destroy())

function open(markup: string, caret: number) {
  // The timers of an editor that is left open would outlive the page.
  editor?.destroy()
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

const LIST = '<ul><li><p>a</p></li><li><p>b</p></li><li><p></p></li></ul>'
it.each([
  ['<p>ab</p>', 2, '<p>a</p>▣<p></p>▣<p>|b</p>'],
  ['<p>ab</p>', 3, '<p>ab</p>▣<p></p>▣<p>|</p>'],
  ['<p>ab</p>', 1, '<p></p>▣<p></p>▣<p>|ab</p>'],
  ['<p></p><p>a</p>', 1, '<p></p>▣<p></p>▣<p>|a</p>'],
  ['<ul><li><p>ab</p></li></ul>', 4, '<ul><li><p>a</p></li></ul>▣<p></p>▣<ul><li><p>|b</p></li></ul>'],
  [LIST, 4, '<ul><li><p>a</p></li></ul>▣<p></p>▣<ul><li><p>|b</p></li><li><p></p></li></ul>'],
  [LIST, 8, '<ul><li><p>a</p></li></ul>▣<p></p>▣<ul><li><p>|b</p></li><li><p></p></li></ul>'],
  [LIST, 3, '<p></p>▣<p></p>▣<ul><li><p>|a</p></li><li><p>b</p></li><li><p></p></li></ul>'],
  [LIST, 13, '<ul><li><p>a</p></li><li><p>b</p></li></ul>▣<p></p>▣<p>|</p>'],
  ['<blockquote><p>a</p></blockquote>', 3, '<blockquote><p>a</p></blockquote>▣<p></p>▣<p>|</p>'],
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
  expect(await isThere).toBe(true)
  expect(shown()).toBe('<p>xa!b</p><p>c|</p>')
})

it('a picture that could not be stored is missed', async () => {
  open('<p>a</p>', 2)
  void insertLater(editor, Promise.resolve([]), (urls: string[]) => editor.commands.addImage(urls))
  expect(await allInserted(editor)).toBe(false)
  expect(await allInserted(editor)).toBe(true)
})

/** Something that comes when it is told to. */
function comingPicture(name: string) {
  let arrive!: () => void
  const coming = new Promise<string>((resolve) => (arrive = () => resolve(`/${name}.png`)))
  void insertLater(editor, coming, (url) => editor.commands.addImage(url))
  return async () => {
    arrive()
    await Promise.resolve().then(() => Promise.resolve())
  }
}
const names = () =>
  [...editor.getHTML().matchAll(/src="\/(.*?)\.png|>([^<>]+)</g)].map(([, name, text]) => name ?? text)

it.each([
  ['<p>a</p>', 2, ['a', '1', '2', 'b']],
  ['<p></p>', 1, ['1', '2', 'b']],
  ['<p>a</p><p></p>', 4, ['a', '1', '2', 'b']],
  ['<ul><li><p>a</p></li><li><p>c</p></li></ul>', 4, ['a', '1', '2', 'bc']],
])(
  'pictures asked for in %s at %i stand in their order before what is written then',
  async (markup, caret, order) => {
    for (const isFirstLate of [true, false]) {
      open(markup, caret)
      const pictures = [comingPicture('1'), comingPicture('2')]
      if (isFirstLate) pictures.reverse()
      await pictures[0]!()
      editor.chain().splitBlock().insertContent('b').run()
      await pictures[1]!()
      expect(names()).toEqual(order)
    }
  },
)
