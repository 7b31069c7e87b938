/** Where the caret is drawn. Between two elements it has no place of its own, so that of the one before counts. */
function caretBox(range: Range): DOMRect | undefined {
  const [box] = range.getClientRects()
  if (box) return box
  const { startContainer, startOffset } = range
  const before = startContainer.childNodes[startOffset - 1]
  const probe = document.createRange()
  if (before) probe.selectNode(before)
  else probe.selectNodeContents(startContainer)
  return [...probe.getClientRects()].at(-1)
}

/** Scrolls an editor just enough to show its caret. */
export function revealCaret(editor: Element): void {
  const range = rangeWithin(editor)
  const box = range && caretBox(range)
  if (!box) return
  const top = editor.getBoundingClientRect().top + editor.clientTop
  const bottom = top + editor.clientHeight
  if (box.top < top) editor.scrollTop -= top - box.top
  else if (box.bottom > bottom) editor.scrollTop += box.bottom - bottom
}

/** Puts markup at the caret, in place of what is selected, as one step that the editor's own undo takes back. */
export function insertAtCaret(editor: Element, markup: string): void {
  document.execCommand('insertHTML', false, markup)
  revealCaret(editor)
}

export function insertLineBreak(editor: Element): void {
  document.execCommand('insertLineBreak')
  revealCaret(editor)
}

export function selectRange(range: Range): void {
  const selection = getSelection()
  selection?.removeAllRanges()
  selection?.addRange(range)
}

/** The selected range, if it lies within an element. */
export function rangeWithin(element: Node): Range | undefined {
  const selection = getSelection()
  const range = selection?.rangeCount ? selection.getRangeAt(0) : undefined
  return range && element.contains(range.commonAncestorContainer) ? range : undefined
}

/** What was typed after the last `mark` of the caret's text, and where both stand; nothing once a space follows. */
export function queryAtCaret(editor: Node, mark: string): { query: string; range: Range } | undefined {
  const caret = rangeWithin(editor)
  if (!caret?.collapsed || caret.endContainer.nodeType !== Node.TEXT_NODE) return undefined
  const before = caret.endContainer.textContent!.slice(0, caret.endOffset)
  const start = before.lastIndexOf(mark)
  const query = before.slice(start + mark.length)
  if (start < 0 || /\s$/.test(query)) return undefined
  const range = caret.cloneRange()
  range.setStart(caret.endContainer, start)
  return { query, range }
}
