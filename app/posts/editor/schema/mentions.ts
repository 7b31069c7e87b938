import { Node } from '@tiptap/core'

export type Mark = '@' | '#'

/** A mention: one piece of text that stands for a member, a role or everybody, or for a channel. */
const mentionNode = (name: string, mark: Mark, attribute: string) =>
  Node.create({
    name,
    group: 'inline',
    inline: true,
    atom: true,
    selectable: false,

    addAttributes: () => ({
      /** The kind and the id of what is mentioned, or the island and the channel, joined by a comma. */
      id: { default: null, parseHTML: (element) => element.getAttribute(attribute) },
      label: {
        default: null,
        parseHTML: ({ textContent }) => (textContent.startsWith(mark) ? textContent.slice(1) : textContent),
      },
    }),
    parseHTML: () => [{ tag: `span[${attribute}]` }],
    renderHTML: ({ node: { attrs } }) => [
      'span',
      { class: name, [attribute]: attrs.id },
      mark + (attrs.label ?? ''),
    ],
    renderText: ({ node }) => mark + (node.attrs.label ?? ''),
  })

export const Mention = mentionNode('mention', '@', 'data-mention-id')
export const Channel = mentionNode('channel', '#', 'data-channel-id')

/** The two parts of a mention's id. */
export function readMentionId(id: string): [string, string] {
  const [first = '', ...rest] = id.split(',')
  return [first, rest.join(',')]
}
