import type { Editor, EditorEvents } from '@tiptap/core'

/** Follows the selection through the changes of the document; the function that it gives tells where it is by then. */
function followSelection(editor: Editor) {
  let bookmark = editor.state.selection.getBookmark()
  const follow = ({ transaction, appendedTransactions }: EditorEvents['transaction']) => {
    for (const { mapping } of [transaction, ...appendedTransactions]) bookmark = bookmark.map(mapping)
  }
  editor.on('transaction', follow)
  return () => {
    editor.off('transaction', follow)
    return bookmark.resolve(editor.state.doc)
  }
}

/**
 * Remembers where the selection is while something is fetched for it. The function that it gives runs an insertion
 * there; whoever writes elsewhere by now goes on there.
 */
function holdPlace(editor: Editor): (insert: () => void) => void {
  const placeOf = followSelection(editor)
  const select = (bookmark: ReturnType<typeof placeOf>) =>
    editor.view.dispatch(editor.state.tr.setSelection(bookmark))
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

/** What is still being fetched for a text. */
const fetching = new WeakMap<Editor, Set<Promise<void>>>()

/** Inserts what is on its way, at the place where the selection is now. */
export function insertLater<T>(editor: Editor, coming: Promise<T>, insert: (content: T) => void) {
  const insertThere = holdPlace(editor)
  const insertion = coming.then((content) => insertThere(() => insert(content)))
  const waiting = fetching.get(editor) ?? new Set()
  fetching.set(editor, waiting.add(insertion))
  const forget = () => waiting.delete(insertion)
  insertion.then(forget, forget)
  return insertion
}

/** Waits until everything that was on its way into the text is there, or has failed. */
export async function allInserted(editor: Editor): Promise<void> {
  const waiting = fetching.get(editor)
  while (waiting?.size) await Promise.allSettled(waiting)
}
