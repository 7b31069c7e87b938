import { getHTMLFromFragment } from '@tiptap/core'
import type { Node } from '@tiptap/pm/model'
import { KI_APPLY } from '../schema'
import { withoutLines } from '../schema/lines'

/** The service's name of a template call, which no page can hold as a tag, and back. */
export const formatFreeMarkerHTML = (markup = '', toPublished = true) =>
  toPublished
    ? markup.replaceAll(KI_APPLY.front, KI_APPLY.back)
    : markup.replaceAll(KI_APPLY.back, KI_APPLY.front)

/** The markup under which a document is published. */
export const publishedMarkup = (doc: Node) =>
  formatFreeMarkerHTML(getHTMLFromFragment(withoutLines(doc), doc.type.schema))
