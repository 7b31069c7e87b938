import type { Editor } from '@tiptap/core'
import { NodeSelection, TextSelection, type Selection } from '@tiptap/pm/state'
import type { Mapping } from '@tiptap/pm/transform'

/** A place in a text that waits for something. */
interface Bookmark {
  from: number
  to: number
  /** A picture or another box is selected. */
  isBox: boolean
}

const bookmarkOf = (selection: Selection): Bookmark => ({
  from: selection.from,
  to: selection.to,
  isBox: selection instanceof NodeSelection,
})

/** What is written at a place stands behind it. */
function move(bookmark: Bookmark, mapping: Mapping) {
  const start = mapping.map(bookmark.from, 1)
  const end = mapping.map(bookmark.to, -1)
  Object.assign(bookmark, { from: Math.min(start, end), to: end })
}

/** The places of each text, in the order in which something was asked for. They follow its changes. */
const held = new WeakMap<Editor, Set<Bookmark>>()
function bookmarksIn(editor: Editor): Set<Bookmark> {
  const known = held.get(editor)
  if (known) return known
  const bookmarks = new Set<Bookmark>()
  editor.on('transaction', ({ transaction, appendedTransactions }) => {
    for (const { mapping } of [transaction, ...appendedTransactions]) {
      for (const bookmark of bookmarks) move(bookmark, mapping)
    }
  })
  held.set(editor, bookmarks)
  return bookmarks
}

function select(editor: Editor, { from, to, isBox }: Bookmark) {
  const { doc, tr } = editor.state
  const selection =
    isBox && from < to
      ? NodeSelection.create(doc, from)
      : TextSelection.between(doc.resolve(from), doc.resolve(to), -1)
  if (!selection.eq(editor.state.selection)) editor.view.dispatch(tr.setSelection(selection))
}

/**
 * Remembers where the selection is while something is fetched for it. The function that it gives runs an insertion
 * there; whoever writes elsewhere by now goes on there, and isn't scrolled away.
 */
function holdPlace(editor: Editor): <T>(insert: () => T) => T | undefined {
  const bookmarks = bookmarksIn(editor)
  const bookmark = bookmarkOf(editor.state.selection)
  bookmarks.add(bookmark)
  return (insert) => {
    if (editor.isDestroyed) return undefined
    const own = bookmarkOf(editor.state.selection)
    bookmarks.add(own)
    // What was asked for later at the same place comes behind this.
    const later = [...bookmarks].slice([...bookmarks].indexOf(bookmark) + 1)
    const followers = later.filter(({ from, to }) => from >= bookmark.from && to <= bookmark.to)
    const isElsewhere = !editor.isFocused || own.from !== bookmark.from
    if (isElsewhere) editor.view.setProps({ handleScrollToSelection: () => true })
    select(editor, bookmark)
    const outcome = insert()
    for (const follower of followers) Object.assign(follower, bookmarkOf(editor.state.selection))
    select(editor, own)
    if (isElsewhere) editor.view.setProps({ handleScrollToSelection: undefined })
    bookmarks.delete(own)
    bookmarks.delete(bookmark)
    return outcome
  }
}

/** What is still being fetched for a text. */
const fetching = new WeakMap<Editor, Set<Promise<unknown>>>()

/** Inserts what is on its way, at the place where the selection is now. `insert` gives false when it hasn't come. */
export function insertLater<T>(editor: Editor, coming: Promise<T>, insert: (content: T) => unknown) {
  const insertThere = holdPlace(editor)
  const insertion = coming.then((content) => insertThere(() => insert(content)))
  const waiting = fetching.get(editor) ?? new Set()
  fetching.set(editor, waiting.add(insertion))
  const forget = () => waiting.delete(insertion)
  insertion.then(forget, forget)
  return insertion
}

/** Waits for everything that is on its way into the text, and gives whether all of it is there now. */
export async function allInserted(editor: Editor): Promise<boolean> {
  const waiting = fetching.get(editor)
  let isWhole = true
  while (waiting?.size) {
    const outcomes = await Promise.allSettled(waiting)
    isWhole &&= outcomes.every((one) => one.status === 'fulfilled' && one.value !== false)
  }
  return isWhole
}
