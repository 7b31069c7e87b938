import { parseField } from '@/core/requests/records'
import { emojiRenderer } from '@/core/messages/emoji'
import { escapeMarkup } from '@/core/utils/escape-markup'

/** Text as the editor shows it: as text, with its emoji as pictures. */
export const textMarkup = (text: string) => emojiRenderer.parse(escapeMarkup(text))

const attributes = (fields: Record<string, string | number>) =>
  Object.entries(fields)
    .map(([name, value]) => ` data-${name}="${escapeMarkup(String(value))}"`)
    .join('')

/** A mention stands in the editor as one piece that can only be deleted whole. */
const span = (fields: Record<string, string | number>, text: string) =>
  `<span class="mention" contenteditable="false"${attributes(fields)}>${textMarkup(text)}</span>`

/** A mention of a member or a role, of everybody or of the online members. */
export const mentionMarkup = (type: number, id: number | string, name: string) =>
  span({ 'mention-type': '@', uid: id, type, name }, `@${name}`)

export const channelMarkup = (id: number | string, title: string) =>
  span({ 'mention-type': '#', channelid: id }, `#${title}`)

/** A marked part of a text: `l` code units from `s` on. */
interface Mark {
  s: number
  l: number
  mentionTargetId?: number | string
  mentionTargetType?: number | string
  /** The app link of a channel. */
  u?: string
}

/** A text that carries the places of its mentions, as the editor shows it again; the way back of `mentionOffsets`. */
export function markedMarkup(text: {
  content?: string
  mentionTargetsJson?: string
  hashtagJson?: string
}): string {
  const { content = '', mentionTargetsJson, hashtagJson } = text
  const marks = [mentionTargetsJson, hashtagJson].flatMap((json) => parseField<Mark[]>(json, []))
  let markup = ''
  let end = 0
  for (const { s, l, u, mentionTargetId = '', mentionTargetType } of marks.sort((a, b) => a.s - b.s)) {
    if (s < end) continue
    markup += textMarkup(content.slice(end, s))
    end = s + l
    const name = content.slice(s + 1, end)
    markup += u
      ? channelMarkup(new URLSearchParams(String(u).split('?')[1]).get('id') ?? '', name)
      : mentionMarkup(Number(mentionTargetType), mentionTargetId, name)
  }
  return markup + textMarkup(content.slice(end))
}
