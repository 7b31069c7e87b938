import type { Editor, EditorEvents } from '@tiptap/core'

/**
 * Remembers where the selection is while something is fetched for it. The function that it gives runs an insertion
 * there, wherever the text before it has moved the place to; whoever writes elsewhere by now goes on there.
 */
export function holdPlace(editor: Editor): (insert: () => void) => void {
  let place = editor.state.selection.getBookmark()
  const follow = ({ transaction, appendedTransactions }: EditorEvents['transaction']) => {
    for (const { mapping } of [transaction, ...appendedTransactions]) place = place.map(mapping)
  }
  editor.on('transaction', follow)
  return (insert) => {
    editor.off('transaction', follow)
    if (editor.isDestroyed) return
    const { state, view } = editor
    const target = place.resolve(state.doc)
    const giveBack = target.eq(state.selection) ? undefined : holdPlace(editor)
    view.dispatch(state.tr.setSelection(target))
    insert()
    giveBack?.(() => {})
  }
}
