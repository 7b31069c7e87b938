/** The emoji of a reaction; it travels as escaped code units ("\ud83d\ude04", and "%xx" for some below 0x100). */
export const decodeReaction = (code: string): string =>
  code
    .replace(/\\u([\da-f]{4})/gi, (_, unit: string) => String.fromCharCode(parseInt(unit, 16)))
    .replace(/%([\da-f]{2})/gi, (_, unit: string) => String.fromCharCode(parseInt(unit, 16)))

export const encodeReaction = (emoji: string): string =>
  emoji.replace(/[^\w@*+\-./]/g, (unit) => {
    const code = unit.charCodeAt(0)
    return code < 0x100
      ? `%${code.toString(16).padStart(2, '0')}`
      : `\\u${code.toString(16).padStart(4, '0')}`
  })
