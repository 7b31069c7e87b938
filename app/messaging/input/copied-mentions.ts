import { mentionsIn, visibleText } from '@/widgets/editor'

/** The last text that was cut or copied with mentions in it. The clipboard's markup could come from anywhere. */
let copied: { islandId: number; text: string; contents: HTMLElement } | undefined

/** Puts selected text on the clipboard as people see it, and remembers its mentions for this island. */
export function copyMentions(event: ClipboardEvent, islandId: number): void {
  copied = undefined
  const selection = getSelection()
  if (selection?.type !== 'Range' || !event.clipboardData) return
  const range = selection.getRangeAt(0)
  const { commonAncestorContainer: around } = range
  const inside = (around instanceof Element ? around : around.parentElement)?.closest('.mention')
  const contents = document.createElement('div')
  contents.append(inside?.cloneNode(true) ?? range.cloneContents())
  if (mentionsIn(contents).length === 0) return

  const text = visibleText(contents)
  copied = { islandId, text, contents }
  event.clipboardData.setData('text/plain', text)
  event.preventDefault()
  if (event.type === 'cut') document.execCommand('delete')
}

/** Gives the markup of a pasted text that was copied with mentions in the same island, and what they name. */
export function findCopiedMentions(event: ClipboardEvent, islandId: number) {
  const text = event.clipboardData?.getData('text/plain').replaceAll('\r\n', '\n')
  if (!copied || copied.text !== text || copied.islandId !== islandId) return undefined
  const { contents } = copied
  const mentions = mentionsIn(contents).map(({ s, l, mention }) => ({
    mention,
    title: text.slice(s + 1, s + l),
  }))
  return { markup: contents.innerHTML, mentions }
}
