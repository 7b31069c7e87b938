import { Extension, InputRule } from '@tiptap/core'
import { inputRegex } from '@tiptap/extension-image'
import { copyPictures } from '../markup/pictures'
import { holdPlace } from '../selection'

/** A picture written as `![text](address)` becomes one, as the service's own copy; the text comes back without it. */
export const MarkdownPicture = Extension.create({
  name: 'markdownPicture',
  addInputRules() {
    const { editor } = this
    async function insert(written: string, address: string) {
      const insertThere = holdPlace(editor)
      const copy = (await copyPictures([address], editor.$kivo_data.options.channelId)).get(address)
      insertThere(() => (copy ? editor.commands.addImage(copy) : editor.commands.insertContent(written)))
    }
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
