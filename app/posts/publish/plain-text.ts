import { channelMarkup, mentionMarkup, mentionOffsets, textMarkup, visibleText } from '@/widgets/editor'
import type { Article } from '@/core/types'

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

/** A piece of a text that names somebody or a channel: `l` code units from `s` on. */
interface Mark {
  s: number
  l: number
  mentionTargetId?: number | string
  mentionTargetType?: number | string
  /** The app link of a channel. */
  u?: string
}

function readMarks(json: string | undefined): Mark[] {
  try {
    return (JSON.parse(json || '[]') as Mark[] | null) ?? []
  } catch {
    return []
  }
}

/** The text of a post as the editor shows it again. */
export function plainTextMarkup({ content = '', mentionTargetsJson, hashtagJson }: Partial<Article>): string {
  const marks = [...readMarks(mentionTargetsJson), ...readMarks(hashtagJson)].sort((a, b) => a.s - b.s)
  let markup = ''
  let end = 0
  for (const { s, l, u, mentionTargetId = '', mentionTargetType } of marks) {
    if (s < end) continue
    const name = content.slice(s + 1, s + l)
    markup += textMarkup(content.slice(end, s))
    markup += u
      ? channelMarkup(new URLSearchParams(u.split('?')[1]).get('id') ?? '', name)
      : mentionMarkup(Number(mentionTargetType), mentionTargetId, name)
    end = s + l
  }
  return markup + textMarkup(content.slice(end))
}
