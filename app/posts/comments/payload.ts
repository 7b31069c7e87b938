import { channelLink, mentionsIn, visibleText } from '@/widgets/editor'

const CHANNEL = 2

/** What an input holds, as the service takes comments and replies: the trimmed text, and the places of its names. */
export function readComment(editor: Node, islandId: number) {
  const text = visibleText(editor)
  const blank = text.length - text.trimStart().length
  const mentions: object[] = []
  const channels: object[] = []
  for (const { s: start, l, mention } of mentionsIn(editor)) {
    const s = start - blank
    const { mentionType, channelid, uid, type } = mention
    const place = { s, l, userOrChannelStart: s, userOrChannelLength: l }
    if (mentionType === '#') {
      const u = channelLink(channelid, islandId)
      channels.push({ ...place, t: CHANNEL, u, userOrChannelId: channelid, mentionType: CHANNEL })
    } else {
      mentions.push({ ...place, mentionTargetId: uid, mentionTargetType: type, userOrChannelId: uid })
    }
  }
  return {
    content: text.trim(),
    mentionTargetsJson: JSON.stringify(mentions),
    hashtagJson: JSON.stringify(channels),
  }
}
