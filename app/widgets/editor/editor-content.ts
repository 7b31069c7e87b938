import { MENTION_TYPE } from '../pickers/mention'

/** What an editor holds, piece by piece: text, or a mention with the text that stands for it. */
interface Piece {
  text: string
  mention?: DOMStringMap
}

/** What a mention shows; its emoji are pictures. */
const shownText = (node: Node): string =>
  node instanceof HTMLImageElement
    ? node.alt
    : node.hasChildNodes()
      ? [...node.childNodes].map(shownText).join('')
      : (node.textContent ?? '')

function readPieces(parent: Node): Piece[] {
  return [...parent.childNodes].flatMap((node): Piece[] => {
    if (!(node instanceof HTMLElement)) return [{ text: node.textContent ?? '' }]
    const { tagName, dataset } = node
    if (tagName === 'BR') return [{ text: '\n' }]
    if (tagName === 'IMG') return [{ text: shownText(node) }]
    if (dataset.mentionType) return [{ text: shownText(node), mention: dataset }]
    if (tagName !== 'DIV' && tagName !== 'P') return readPieces(node)
    const line = readPieces(node)
    const isEmpty = line.every(({ text }) => text === '' || text === '\n')
    return isEmpty ? [{ text: '\n' }] : [{ text: '\n' }, ...line]
  })
}

function tokenOf({ mentionType, uid, type, channelid }: DOMStringMap): string {
  if (mentionType === '#') return `<#${channelid}>`
  switch (Number(type)) {
    case MENTION_TYPE.member:
      return `<@!${uid}>`
    case MENTION_TYPE.role:
      return `<@&${uid}>`
    case MENTION_TYPE.everybody:
      return '<@all>'
    case MENTION_TYPE.online:
      return '<@online>'
    default:
      return ''
  }
}

/** The editor's text as people see it. */
export const visibleText = (editor: Node) =>
  readPieces(editor)
    .map(({ text }) => text)
    .join('')

/** The editor's text with a token for each mention, as messages of version 4 carry it. */
export const tokenText = (editor: Node) =>
  readPieces(editor)
    .map(({ text, mention }) => (mention ? tokenOf(mention) : text))
    .join('')

/** The mentions in the visible text: where each stands, how long it is, and what its element says of it. */
export function mentionsIn(editor: Node): { s: number; l: number; mention: DOMStringMap }[] {
  let end = 0
  return readPieces(editor).flatMap(({ text, mention }) => {
    const s = end
    end += text.length
    return mention ? [{ s, l: text.length, mention }] : []
  })
}

/** The app link of a channel. */
export const channelLink = (channelId: number | string | undefined, islandId: number | string) =>
  `kivolive://channel?id=${channelId}&islandId=${islandId}`

/** Where the mentions stand in the visible text, as messages of version 0 carry them. */
export function mentionOffsets(editor: Node, islandId: number | string) {
  const mentions: object[] = []
  const channels: object[] = []
  for (const { s, l, mention } of mentionsIn(editor)) {
    if (mention.mentionType === '#')
      channels.push({ s, l, t: 1, u: channelLink(mention.channelid, islandId) })
    else mentions.push({ s, l, mentionTargetId: mention.uid, mentionTargetType: mention.type })
  }
  return { mentionTargetsJson: JSON.stringify(mentions), hashtagJson: JSON.stringify(channels) }
}
