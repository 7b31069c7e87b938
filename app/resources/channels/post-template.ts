/** Each row's value in the key column. */
export const TITLE_TEMPLATE = '${ID}'

/** A text within quotes of the template language, in which it is nothing but text. */
const quoted = (text: string) =>
  text.replace(/["\\<>&$#]/g, (mark) => `\\x${mark.charCodeAt(0).toString(16).padStart(4, '0')}`)

/** The body of the posts that are made from a table's rows: the page template, applied to the table. */
export const postTemplate = (templateName: string, tableName: string) =>
  templateName ? `<@KiApply temp="${quoted(templateName)}" content="${quoted(tableName)}"></@KiApply>` : ' '
