const invisible = /[\p{Cc}\u200e\u200f\u202a-\u202e\u2066-\u2069]/gu
const reservedCharacters = /[<>:"|?*]/g
const deviceName = /^(con|prn|aux|nul|conin\$|conout\$|(com|lpt)[0-9¹²³])\s*(\.|$)/i
const LONGEST_NAME = 200

const bytes = (text: string) => new TextEncoder().encode(text).length
const extensionOf = (name: string) => /^.+(\.[^.]*)$/s.exec(name)?.[1] ?? ''

function shorten(name: string): string {
  if (bytes(name) <= LONGEST_NAME) return name
  const extension = bytes(extensionOf(name)) <= 20 ? extensionOf(name) : ''
  const letters = Array.from(name.slice(0, Math.min(LONGEST_NAME, name.length - extension.length)))
  while (bytes(letters.join('') + extension) > LONGEST_NAME) letters.pop()
  return letters.join('') + extension
}

/**
 * A file name that is safe in any folder of any system, made from a name that somebody else chose. The host saves files
 * under it, and whoever shows such a name shows this one.
 */
export function safeName(name: string): string {
  const lastPiece = name.split(/[\\/]/).at(-1) ?? ''
  const plain = shorten(lastPiece.replace(invisible, '').replace(reservedCharacters, '').trim())
  const ended = plain.replace(/[. ]+$/, '')
  if (!ended) return 'download'
  return deviceName.test(ended) ? `_${ended}` : ended
}
