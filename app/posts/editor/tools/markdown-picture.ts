import { Extension, InputRule } from '@tiptap/core'
import { inputRegex } from '@tiptap/extension-image'
import { copyPictures } from '../markup/pictures'
import { insertLater } from '../selection'

/** A picture written as `![text](address)` becomes one, as the service's own copy; the text comes back without it. */
export const MarkdownPicture = Extension.create({
  name: 'markdownPicture',
  addInputRules() {
    const { editor } = this
    const insert = (written: string, address: string) =>
      insertLater(editor, copyPictures([address], editor.$kivo_data.options.channelId), (copies) => {
        const copy = copies.get(address)
        if (copy) editor.commands.addImage(copy)
        else editor.commands.insertContent(written)
      })
    const rule = new InputRule({
      find: inputRegex,
      handler({ range, match, chain }) {
        chain().deleteRange(range).run()
        // Its place is held once the text has gone.
        queueMicrotask(() => void insert(match[0], match[3]!))
      },
    })
    return [rule]
  },
})
