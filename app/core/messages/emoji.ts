import { parse } from '@twemoji/parser'
import { h, type VNode } from 'vue'
import { escapeMarkup } from '../utils/escape-markup'

/** The pictures lie beside the page (see `emojiPictures` in vite.config.ts). */
const buildUrl = (codePoints: string) => `${import.meta.env.BASE_URL}emoji/${codePoints}.svg`

/** A quick look that spares most texts the search. */
const MAY_HOLD_EMOJI = /[\p{Extended_Pictographic}\p{Regional_Indicator}\u20e3]/u

/** A text in pieces; those with a `url` are emoji with the address of their picture. */
export function splitEmoji(text: string): { text: string; url?: string }[] {
  if (!MAY_HOLD_EMOJI.test(text)) return text ? [{ text }] : []
  const pieces: { text: string; url?: string }[] = []
  let end = 0
  for (const { url, text: emoji, indices } of parse(text, { buildUrl })) {
    if (indices[0] > end) pieces.push({ text: text.slice(end, indices[0]) })
    pieces.push({ text: emoji, url })
    end = indices[1]
  }
  if (end < text.length) pieces.push({ text: text.slice(end) })
  return pieces
}

/** A text as nodes of a render function, with its emoji as pictures. */
export const emojiNodes = (text: string): (VNode | string)[] =>
  splitEmoji(text).map((piece) =>
    piece.url ? h('img', { class: 'emoji', draggable: false, alt: piece.text, src: piece.url }) : piece.text,
  )

const toImage = (emoji: string, url: string) =>
  `<img class="emoji" draggable="false" alt="${escapeMarkup(emoji)}" src="${url}">`

/** Markup in which emoji characters are pictures; what else it holds stays as it is. */
const parseMarkup = (markup: string) =>
  splitEmoji(markup)
    .map(({ text, url }) => (url ? toImage(text, url) : text))
    .join('')

function parseElement(element: Element): void {
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  const texts: Text[] = []
  while (walker.nextNode()) texts.push(walker.currentNode as Text)
  for (const text of texts) {
    const pieces = splitEmoji(text.data)
    if (!pieces.some(({ url }) => url)) continue
    text.replaceWith(
      ...pieces.map((piece) =>
        piece.url
          ? Object.assign(new Image(), {
              className: 'emoji',
              draggable: false,
              alt: piece.text,
              src: piece.url,
            })
          : piece.text,
      ),
    )
  }
}

function parseEmoji(markup: string): string
function parseEmoji(element: Element): void
function parseEmoji(content: string | Element): string | void {
  return typeof content === 'string' ? parseMarkup(content) : parseElement(content)
}

/** Draws emoji characters as pictures of class "emoji" whose `alt` is the character, in markup or in an element. */
export const emojiRenderer = {
  parse: parseEmoji,
  /** Whether a text is one emoji. */
  test: (text: string) => {
    const pieces = splitEmoji(text)
    return pieces.length === 1 && pieces[0]!.url !== undefined
  },
}
