import type { Editor } from '@tiptap/core'
import type { EditorProps } from '@tiptap/pm/view'
import { TextSelection } from '@tiptap/pm/state'
import { escapeMarkup } from '@/core/sanitise'
import { toast } from '@/core/utils/feedback'
import { getClipboardContents } from '@/core/utils/clipboard'
import { convertMarkup } from './markup/convert'
import { insertLater } from './selection'
import { insertPictures } from './tools/insert-pictures'

/** Text as markup that keeps its blanks and lines. */
const textMarkup = (text: string) =>
  `<div style="white-space: pre-wrap">${escapeMarkup(text).replace(/\r\n?|\n/g, '<br>')}</div>`

/** A single picture, as browsers copy one: its file lies beside the markup. */
function isLonePicture(markup: string): boolean {
  const { body } = new DOMParser().parseFromString(markup, 'text/html')
  return !body.textContent.trim() && body.querySelectorAll('img').length === 1
}

/** Pasted and dropped markup, text and pictures go through the editor's own conversions. */
export function usePaste(editor: () => Editor) {
  let isConverted = false

  function pasteMarkup(markup: string) {
    const { channelId } = editor().$kivo_data.options
    return insertLater(editor(), convertMarkup(markup, { channelId, isPaste: true }), (converted) => {
      isConverted = true
      editor().view.pasteHTML(converted)
      isConverted = false
    })
  }

  /** Takes what text and pictures there are; a picture beside markup with text is only a drawing of that text. */
  function take(data: DataTransfer): boolean {
    const pictures = [...data.files].filter(({ type }) => type.startsWith('image/'))
    const markup = data.getData('text/html')
    if (markup && !(pictures.length && isLonePicture(markup))) void pasteMarkup(markup)
    else {
      const text = markup ? '' : data.getData('text/plain')
      if (text) void pasteMarkup(textMarkup(text))
      if (pictures.length) void insertPictures(editor(), pictures)
    }
    return true
  }

  const props: EditorProps = {
    handlePaste: (_view, { clipboardData }) => !isConverted && clipboardData !== null && take(clipboardData),
    handleDrop(view, { clientX, clientY, dataTransfer }, _slice, isMoved) {
      if (isMoved || view.dragging || !dataTransfer) return false
      const position = view.posAtCoords({ left: clientX, top: clientY })
      if (position) {
        view.dispatch(view.state.tr.setSelection(TextSelection.near(view.state.doc.resolve(position.pos))))
      }
      return take(dataTransfer)
    },
  }

  /** The entry of the context menu, which reads the clipboard itself. */
  async function pasteFromClipboard() {
    const contents = await getClipboardContents()
    if (!contents) toast('请使用Ctrl+V粘贴')
    else if (contents.type === 'image') await insertPictures(editor(), [contents.data])
    else await pasteMarkup(textMarkup(contents.data))
    editor().commands.focus()
  }

  return { props, pasteFromClipboard }
}
