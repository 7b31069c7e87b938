import type { Editor } from '@tiptap/core'
import { insertLater } from '../selection'
import { uploadPictures } from './upload'

/** Stores pictures and puts each into a box of its own, at the place where the selection is now. */
export function insertPictures(editor: Editor, files: File[], hasRemark = false): Promise<unknown> {
  // Not when they are there: somebody may write the title by then.
  editor.commands.focus()
  return insertLater(editor, uploadPictures(files, editor.$kivo_data.options, hasRemark), (urls) =>
    editor.commands.addImage(urls),
  )
}
