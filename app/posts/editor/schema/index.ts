import { getSchema, getText, getTextSerializersFromSchema, Node as NodeExtension } from '@tiptap/core'
import { TextAlign } from '@tiptap/extension-text-align'
import { Color, TextStyle } from '@tiptap/extension-text-style'
import type { Node } from '@tiptap/pm/model'
import { StarterKit } from '@tiptap/starter-kit'
import { Caption, Frame, FrameBox, Image, ImageBox, TemplateBox } from './boxes'
import { Link } from './link'
import { Channel, Mention } from './mentions'

export * from './boxes'
export * from './link'
export * from './mentions'
export * from './video'

const Document = NodeExtension.create({ name: 'doc', topNode: true, content: '(block|box)+' })

/** Everything that a post may hold, with the markup that it is read from and written to. */
export const content = [
  StarterKit.configure({
    document: false,
    link: false,
    code: false,
    codeBlock: false,
    trailingNode: false,
    heading: { levels: [1, 2, 3] },
    dropcursor: { color: 'var(--accent)', width: 2 },
  }),
  Document,
  TextStyle,
  Color,
  TextAlign.configure({ types: ['heading', 'paragraph'] }),
  Link,
  Mention,
  Channel,
  Image,
  Frame,
  Caption,
  ImageBox,
  FrameBox,
  TemplateBox,
]

export const schema = getSchema(content)

/** A node's text as people see it, mentions and links included. */
export const shownText = (node: Node, blockSeparator = '') =>
  getText(node, { blockSeparator, textSerializers: getTextSerializersFromSchema(node.type.schema) })
