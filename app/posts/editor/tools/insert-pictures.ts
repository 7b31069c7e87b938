import type { Editor } from '@tiptap/core'
import { insertLater } from '../selection'
import { uploadPictures } from './upload'

/** Stores pictures and puts each into a box of its own, at the place where the selection is now. */
export const insertPictures = (editor: Editor, files: File[], hasRemark = false): Promise<void> =>
  insertLater(
    editor,
    uploadPictures(files, editor.$kivo_data.options, hasRemark),
    (urls) => void (urls.length && editor.chain().focus().addImage(urls).run()),
  )
