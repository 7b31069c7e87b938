import { quoteForTemplate as quoted } from '@/core/utils/template-text'

/** Each row's value in the key column. */
export const TITLE_TEMPLATE = '${ID}'

/** The body of the posts that are made from a table's rows: the page template, applied to the table. */
export const postTemplate = (templateName: string, tableName: string) =>
  templateName ? `<@KiApply temp="${quoted(templateName)}" content="${quoted(tableName)}"></@KiApply>` : ' '
