import { mentionOffsets, visibleText } from '@/widgets/editor'

/** The text of a post of pictures or of a link, with the places of its mentions; without text there is nothing. */
export interface PlainText {
  content?: string
  mentionTargetsJson?: string
  hashtagJson?: string
}

export function readPlainText(editor: Node, islandId: number | string): PlainText {
  const content = visibleText(editor)
  return content.trim() ? { content, ...mentionOffsets(editor, islandId) } : {}
}
