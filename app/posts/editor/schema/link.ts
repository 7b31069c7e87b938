import { Node, type JSONContent } from '@tiptap/core'

/** A link may lead to a web page or into the client; any other text is an address without its scheme. */
export const linkAddress = (text: string) =>
  /^(?:https?|kivolive):\/\//i.test(text.trim()) ? text.trim() : `https://${text.trim().replace(/^\/\//, '')}`

export interface LinkFields {
  href: string
  text?: string
  target?: string
}

/** A link with the blank that separates it from what is written next. */
export const linkContent = ({ href, text, target }: LinkFields): JSONContent[] => [
  { type: 'link', attrs: { href: linkAddress(href), text: text || href, ...(target && { target }) } },
  { type: 'text', text: ' ' },
]

const shownText = (element: HTMLElement) => element.textContent.trim()

/** A link is one piece of text that can only be deleted whole. */
export const Link = Node.create({
  name: 'link',
  group: 'inline',
  inline: true,
  selectable: false,

  addAttributes: () => ({
    href: { default: null, parseHTML: (element) => linkAddress(element.getAttribute('href') ?? '') },
    target: { default: '_blank' },
    text: { default: '', parseHTML: shownText, rendered: false },
  }),
  // The contents of a link without text, such as a picture, stand for themselves.
  parseHTML: () => [{ tag: 'a[href]', getAttrs: (element) => (shownText(element) ? null : false) }],
  renderHTML: ({ node: { attrs } }) => [
    'a',
    { target: attrs.target, rel: 'noopener noreferrer nofollow', href: attrs.href },
    attrs.text,
  ],
  renderText: ({ node }) => node.attrs.text,
})
