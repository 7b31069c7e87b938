import { Extension, type Command, type JSONContent } from '@tiptap/core'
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

/** Puts boxes behind what is selected, so that nothing in the document is lost, and the caret behind the boxes. */
const insertBoxes =
  (boxes: JSONContent[]): Command =>
  ({ tr, editor: { schema }, dispatch }) => {
    if (!dispatch || !boxes.length) return boxes.length > 0
    const { $to } = tr.selection
    const line = $to.depth === 1 && $to.parent.isTextblock ? $to.parent : undefined
    const from = line && $to.parentOffset === 0 ? $to.before() : $to.pos
    const to = line && !line.childCount ? $to.after() : from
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
