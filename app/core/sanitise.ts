import DOMPurify, { type Config } from 'dompurify'
import { videoFrameAddress } from './utils/video-frames'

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

const PLAYER_RIGHTS = 'allow-same-origin allow-popups allow-scripts'

const forPosts = DOMPurify(globalThis.window)
forPosts.addHook('afterSanitizeAttributes', (element) => {
  if (element.hasAttribute('style')) {
    const { color, textAlign } = (element as HTMLElement).style
    element.removeAttribute('style')
    Object.assign((element as HTMLElement).style, { color, textAlign })
  }
  if (element.tagName !== 'IFRAME') return
  const address = videoFrameAddress(element.getAttribute('src'))
  if (!address) return element.remove()
  element.setAttribute('src', address)
  element.setAttribute('sandbox', PLAYER_RIGHTS)
})

/** The markup of posts, which may also colour and align its text and show the frames of the video player. */
export const sanitisePost = (markup: string): string =>
  forPosts.sanitize(markup, {
    ...ARTICLE,
    ADD_TAGS: ['iframe'],
    ADD_ATTR: ['allowfullscreen', 'loading', 'style'],
    RETURN_TRUSTED_TYPE: false,
  })

const ENTITIES: Record<string, string> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
}

/** Makes text safe to stand inside markup. */
export const escapeMarkup = (text: string): string => text.replace(/[&<>"']/g, (mark) => ENTITIES[mark]!)
