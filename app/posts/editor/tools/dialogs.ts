import type { Editor } from '@tiptap/core'
import { openPopup } from '@/core/popups/popup'
import { shownText } from '../schema'

/** Asks for a link, or for posts of the island to link, and puts them in place of what is selected. */
export async function insertLinks(editor: Editor): Promise<void> {
  const { doc, selection } = editor.state
  const { from, to } = selection
  const node = doc.nodeAt(from)
  const link = node?.type.name === 'link' && from + node.nodeSize === to ? node : undefined
  const links = await openPopup(() => import('./EditorDialogLink.vue'), {
    islandId: editor.$kivo_data.options.islandId,
    text: shownText(doc.cut(from, to), ' '),
    url: link?.attrs.href ?? '',
  })
  const chain = editor.chain().focus()
  for (const chosen of links) chain.addLink(chosen)
  chain.run()
}

export async function insertVideo(editor: Editor): Promise<void> {
  const { channelId } = editor.$kivo_data.options
  const video = await openPopup(() => import('./DialogEditorToolsMenuVideo.vue'), { channelId })
  editor.chain().focus().addIframe(video).run()
}

/** What a template box calls: a template with a row of a data table. */
export interface TemplateCall {
  template: string
  excel: string
  id: string
}

export function openTemplateDialog(editor: Editor, params?: TemplateCall) {
  const { islandId, channelId } = editor.$kivo_data.options
  return openPopup(() => import('./DialogEditorToolsMenuFM.vue'), { islandId, channelId, params })
}

export async function insertTemplate(editor: Editor): Promise<void> {
  const call = await openTemplateDialog(editor)
  editor.chain().focus().addFreemarker(call).run()
}
