import { visibleText } from '@/widgets/editor'

/**
 * Marks all that an editor holds now, for when that has been sent. The function that it gives takes it out again, and
 * leaves what was written behind it, with the caret; whoever has changed the sent part itself keeps all.
 */
export function markSentPart(editor: HTMLElement): () => void {
  const part = document.createRange()
  part.selectNodeContents(editor)
  // An empty last line ends with one more break, which goes when something is typed there.
  const last = editor.lastChild?.nodeName === 'BR' ? editor.lastChild.previousSibling : editor.lastChild
  if (last instanceof Text) part.setEnd(last, last.length)
  else if (last) part.setEndAfter(last)

  const read = () => visibleText(part.cloneContents())
  const sent = read()
  return () => {
    if (read() !== sent) return
    part.deleteContents()
    if (!visibleText(editor).trim()) editor.replaceChildren()
  }
}
