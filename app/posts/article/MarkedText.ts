import { h, type FunctionalComponent, type VNode } from 'vue'
import { emojiNodes } from '@/core/messages/emoji'
import { splitLinkText } from '@/core/utils/link-kinds'
import { splitMarks, type ChannelPlace, type Mark } from './marks'
import './marked-text.css'

type Node = VNode | string

type Events = {
  /** A web address was clicked. */
  link: (event: MouseEvent, address: string) => void
  user: (event: MouseEvent, uid: string) => void
  /** A right click on a user's name, which stands there after an "@". */
  userMenu: (event: MouseEvent, uid: string, name: string) => void
  channel: (channel: ChannelPlace) => void
}

const pressOnEnter = (event: KeyboardEvent) => {
  if (event.key === 'Enter') (event.currentTarget as HTMLElement).click()
}
const pressable = { role: 'button', tabindex: 0, onKeydown: pressOnEnter }

/** The text of a post or a comment, in which names and web addresses can be clicked. */
export const MarkedText: FunctionalComponent<{ text: string; marks: Mark[] }, Events> = (
  { text, marks },
  { emit },
) => {
  const nameNode = (name: string, { uid, channel }: Mark): Node => {
    const open = uid
      ? (event: MouseEvent) => emit('user', event, uid)
      : channel && (() => emit('channel', channel))
    return h(
      'span',
      {
        class: 'mention',
        ...(open && { ...pressable, onClick: open }),
        ...(uid && { onContextmenu: (event: MouseEvent) => emit('userMenu', event, uid, name.slice(1)) }),
      },
      emojiNodes(name),
    )
  }
  const textNodes = (plain: string): Node[] =>
    splitLinkText(plain).flatMap((part) => {
      if (part.type === 'text') return emojiNodes(part.text)
      const open = (event: MouseEvent) => emit('link', event, part.url)
      return h('a', { href: part.url, target: '_blank', onClick: open }, part.text)
    })
  const nodes = splitMarks(text, marks).flatMap((piece) =>
    piece.mark ? nameNode(piece.text, piece.mark) : textNodes(piece.text),
  )
  return h('div', { class: 'marked-text selectable' }, nodes)
}
MarkedText.props = ['text', 'marks']
MarkedText.emits = ['link', 'user', 'userMenu', 'channel']
MarkedText.displayName = 'marked-text'
