/** A text within quotes of the service's template language, in which it is nothing but text. */
export const quoteForTemplate = (text: string) =>
  text.replace(/["\\<>&$#]/g, (mark) => `\\x${mark.charCodeAt(0).toString(16).padStart(4, '0')}`)

/** The text that stands within such quotes. */
export const readFromTemplate = (quoted: string) =>
  quoted.replace(/\\x([\da-f]{4})/gi, (_, code: string) => String.fromCharCode(Number.parseInt(code, 16)))
