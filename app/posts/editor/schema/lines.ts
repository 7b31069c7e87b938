import { Extension } from '@tiptap/core'
import { Fragment, type Node } from '@tiptap/pm/model'
import { Plugin, type Transaction } from '@tiptap/pm/state'

const BOXES = new Set(['horizontalRule', 'box_image', 'box_iframe', 'freemarker'])
/** A block in which nothing can be typed. */
export const isBox = (node: Node | undefined) => Boolean(node && BOXES.has(node.type.name))
const isEmptyLine = (node: Node | undefined) => node?.type.name === 'paragraph' && node.childCount === 0

/** Puts an empty line before, between and behind boxes, so that something can be written there. */
export function addLines(tr: Transaction): boolean {
  const places: number[] = []
  tr.doc.forEach((block, place, index) => {
    if (isBox(block) && (index === 0 || isBox(tr.doc.child(index - 1)))) places.push(place)
  })
  if (isBox(tr.doc.lastChild ?? undefined)) places.push(tr.doc.content.size)
  const line = tr.doc.type.schema.nodes.paragraph!
  for (const place of places.toReversed()) tr.insert(place, line.create())
  return places.length > 0
}

/** The blocks of a document without the empty lines that only make room around its boxes. */
export function withoutLines(doc: Node): Fragment {
  const blocks: Node[] = []
  doc.forEach((block) => {
    if (!isEmptyLine(block) || !isBox(blocks.at(-1))) blocks.push(block)
  })
  if (isEmptyLine(blocks[0]) && isBox(blocks[1])) blocks.shift()
  return Fragment.from(blocks)
}

export const LinesAroundBoxes = Extension.create({
  name: 'linesAroundBoxes',
  onCreate() {
    const { view } = this.editor
    const { tr } = view.state
    if (addLines(tr)) view.dispatch(tr.setMeta('addToHistory', false).setMeta('preventUpdate', true))
  },
  addProseMirrorPlugins: () => [
    new Plugin({
      appendTransaction(transactions, _before, { tr }) {
        return transactions.some(({ docChanged }) => docChanged) && addLines(tr) ? tr : null
      },
    }),
  ],
})
