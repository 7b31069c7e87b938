import DOMPurify, { type Config } from 'dompurify'

/** Markup that outside text may bring: no frames, forms, styles or scripts, and only web addresses. */
const ARTICLE: Config = {
  ALLOWED_TAGS: (
    'a b blockquote br code del div em figcaption figure h1 h2 h3 h4 h5 h6 hr i img li ol p pre s section span ' +
    'strong sub sup table tbody td th thead tr u ul video audio source'
  ).split(' '),
  ALLOWED_ATTR:
    'alt class colspan controls height href loop muted poster rowspan src target title width'.split(' '),
  ALLOWED_URI_REGEXP: /^(?:https?:|kivolive:|#)/i,
  ALLOW_DATA_ATTR: true,
}

/** Passes markup from users and from the service through the client's one allow-list. */
export const sanitiseMarkup = (markup: string, changes: Config = {}): string =>
  DOMPurify.sanitize(markup, { ...ARTICLE, ...changes, RETURN_TRUSTED_TYPE: false })

const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

/** Makes text safe to stand inside markup. */
export const escapeMarkup = (text: string): string => text.replace(/[&<>"']/g, (mark) => ENTITIES[mark]!)
