import { Extension, type Command, type JSONContent } from '@tiptap/core'
import type { ResolvedPos } from '@tiptap/pm/model'
import { TextSelection } from '@tiptap/pm/state'
import { toast } from '@/core/utils/feedback'
import { linkContent, writeDetails, type LinkFields, type VideoDetails } from './schema'
import { addLines } from './schema/lines'

declare module '@tiptap/core' {
  interface Commands<ReturnType> {
    posts: {
      /** Puts a link and a blank in place of what is selected. */
      addLink: (link: LinkFields) => ReturnType
      /** Puts each picture into a box of its own. */
      addImage: (urls: string | string[]) => ReturnType
      addIframe: (video: { src: string; title?: string; params?: VideoDetails }) => ReturnType
      addFreemarker: (call: { temp: string; content: string }) => ReturnType
    }
  }
}

/**
 * Where boxes stand for a caret. In a line they part it; at the end of one in a list or a quotation they stand behind
 * all that ends there, and at its start before all that begins there, so that no empty entry is left. They take the
 * place of an empty line.
 */
function rangeForBoxes($caret: ResolvedPos): { from: number; to: number } {
  const isLine = $caret.depth === 1 && $caret.parent.isTextblock
  let from = $caret.pos
  let to = from
  const isAtStart = $caret.parentOffset === 0
  const isAtEnd = $caret.parentOffset === $caret.parent.content.size
  for (let depth = $caret.depth; isAtStart && depth > 0 && from === $caret.start(depth); depth--) {
    from = $caret.before(depth)
  }
  for (let depth = $caret.depth; isAtEnd && depth > 0 && to === $caret.end(depth); depth--) {
    to = $caret.after(depth)
  }
  if (isAtStart && isAtEnd) return { from, to }
  const position = isAtStart ? from : isAtEnd && !isLine ? to : $caret.pos
  return { from: position, to: position }
}

/** Puts boxes behind what is selected, so that nothing in the document is lost, and the caret behind the boxes. */
const insertBoxes =
  (boxes: JSONContent[]): Command =>
  ({ tr, editor: { schema }, dispatch }) => {
    if (!dispatch || !boxes.length) return boxes.length > 0
    const { from, to } = rangeForBoxes(tr.selection.$to)
    const steps = tr.steps.length
    tr.replaceWith(
      from,
      to,
      boxes.map((box) => schema.nodeFromJSON(box)),
    )
    let end = to
    tr.mapping.maps[steps]?.forEach((_start, _end, _newStart, newEnd) => (end = newEnd))
    const lines = tr.steps.length
    addLines(tr)
    const caret = tr.doc.resolve(tr.mapping.slice(lines).map(end, -1))
    tr.setSelection(TextSelection.near(caret)).scrollIntoView()
    return true
  }

const caption = (text?: string): JSONContent => ({
  type: 'figcaption',
  content: text ? [{ type: 'text', text }] : [],
})

export const PostCommands = Extension.create({
  name: 'postCommands',
  // Before the kit's own keys.
  priority: 1001,
  addKeyboardShortcuts() {
    const { editor } = this
    /** In a list the keys move its items, and never the focus. */
    const move = (command: 'sinkListItem' | 'liftListItem') => () =>
      editor.isActive('listItem') && (editor.commands[command]('listItem') || true)
    return { Tab: move('sinkListItem'), 'Shift-Tab': move('liftListItem') }
  },
  addCommands: () => ({
    addLink:
      (link) =>
      ({ commands }) =>
        commands.insertContent(linkContent(link)),
    addImage: (urls) =>
      insertBoxes(
        [urls].flat().map((src) => ({
          type: 'box_image',
          content: [{ type: 'image', attrs: { src } }, caption()],
        })),
      ),
    addIframe({ src, title, params }) {
      if (!src) toast('缺少视频地址，插入视频失败！')
      const attrs = { src, ...(params && { 'data-params': writeDetails(params) }) }
      const box = { type: 'box_iframe', content: [{ type: 'iframe', attrs }, caption(title)] }
      return insertBoxes(src ? [box] : [])
    },
    addFreemarker: (attrs) => insertBoxes([{ type: 'freemarker', attrs }]),
  }),
})
