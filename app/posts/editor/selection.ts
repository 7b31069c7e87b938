import type { Editor, EditorEvents } from '@tiptap/core'

/** Follows the selection through the changes of the document; the function that it gives tells where it is by then. */
function followSelection(editor: Editor) {
  let place = editor.state.selection.getBookmark()
  const follow = ({ transaction, appendedTransactions }: EditorEvents['transaction']) => {
    for (const { mapping } of [transaction, ...appendedTransactions]) place = place.map(mapping)
  }
  editor.on('transaction', follow)
  return () => {
    editor.off('transaction', follow)
    return place.resolve(editor.state.doc)
  }
}

/**
 * Remembers where the selection is while something is fetched for it. The function that it gives runs an insertion
 * there; whoever writes elsewhere by now goes on there.
 */
export function holdPlace(editor: Editor): (insert: () => void) => void {
  const placeOf = followSelection(editor)
  const select = (place: ReturnType<typeof placeOf>) =>
    editor.view.dispatch(editor.state.tr.setSelection(place))
  return (insert) => {
    if (editor.isDestroyed) return
    const held = placeOf()
    const hasMoved = !held.eq(editor.state.selection)
    const ownPlace = followSelection(editor)
    select(held)
    insert()
    const own = ownPlace()
    if (hasMoved) select(own)
  }
}
