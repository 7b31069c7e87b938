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
