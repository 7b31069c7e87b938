import type { Editor } from '@tiptap/core'
import { holdPlace } from '../selection'
import { uploadPictures } from './upload'

/** Stores pictures and puts each into a box of its own, at the place where the selection is now. */
export async function insertPictures(editor: Editor, files: File[], hasRemark = false): Promise<void> {
  const insertThere = holdPlace(editor)
  const urls = await uploadPictures(files, editor.$kivo_data.options, hasRemark)
  insertThere(() => urls.length && editor.chain().focus().addImage(urls).run())
}
