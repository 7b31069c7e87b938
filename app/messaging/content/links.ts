import { EXP_CONST } from '@/core/constants'

const MAY_OPEN = /^(?:https?|kivolive):\/\//i
/** "host:80" is no scheme. */
const HAS_SCHEME = /^[a-z][a-z\d+.-]*:(?!\d)/i

/** The address that a link opens, or nothing for one that may not be opened. Without a scheme it is a web page. */
export function linkAddress(text: string): string | undefined {
  if (MAY_OPEN.test(text)) return text
  return HAS_SCHEME.test(text) ? undefined : `http://${text}`
}

const MAY_HOLD_URL = /http|www/i

/** A text in pieces; those with a `url` are links with the address that they open. */
export function parseUrls(text: string): { text: string; url?: string }[] {
  if (!MAY_HOLD_URL.test(text)) return [{ text }]
  const pieces: { text: string; url?: string }[] = []
  let end = 0
  for (const { 0: found, index } of text.matchAll(EXP_CONST.URL)) {
    if (index > end) pieces.push({ text: text.slice(end, index) })
    pieces.push({ text: found, url: linkAddress(found) })
    end = index + found.length
  }
  if (end < text.length) pieces.push({ text: text.slice(end) })
  return pieces
}
