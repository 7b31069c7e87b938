import type { ChannelMessage } from '@/core/types'
import { getAuditNickName } from '@/core/utils/audit'
import { channelMarkup, markedMarkup, mentionMarkup, textMarkup } from '@/widgets/editor'
import { MENTION_TYPE } from '@/widgets/pickers/mention'

type Mentions = Pick<ChannelMessage, 'mentionUsers' | 'mentionRoles' | 'mentionChannels'>
export type EditedMessage = Pick<ChannelMessage, 'content'> &
  Partial<Mentions & Pick<ChannelMessage, 'ids' | 'uid' | 'ver' | 'mentionTargetsJson' | 'hashtagJson'>>

const TOKEN = /<(@!|@&|#)(\d+)>|<@(all|online)>/g

/** One mention of a content: how the editor shows it, if its target is known, and how a line of text names it. */
interface Named {
  markup?: string
  text: string
}

function nameToken([, kind, id = '', group]: RegExpExecArray, message: Mentions, myUid: number): Named {
  const isWanted = (key: number) => String(key) === id
  if (kind === '@!') {
    const user = message.mentionUsers?.find(({ uid }) => isWanted(uid))
    if (!user) return { text: '@用户不存在' }
    const name = getAuditNickName(user, myUid)
    return { markup: mentionMarkup(MENTION_TYPE.member, id, name), text: `@${name}` }
  }
  if (kind === '@&') {
    const role = message.mentionRoles?.find((known) => isWanted(known.id))
    if (!role) return { text: '@身份组已删除' }
    return { markup: mentionMarkup(MENTION_TYPE.role, id, role.title), text: `@${role.title}` }
  }
  if (kind === '#') {
    const channel = message.mentionChannels?.find((known) => isWanted(known.id))
    if (!channel) return { text: '#频道已删除' }
    return { markup: channelMarkup(id, channel.title), text: `#${channel.title}` }
  }
  const [type, name] =
    group === 'all'
      ? ([MENTION_TYPE.everybody, '所有人'] as const)
      : ([MENTION_TYPE.online, '在线成员'] as const)
  return { markup: mentionMarkup(type, 0, name), text: `@${name}` }
}

/** The content of a message with names in place of its mention tokens. */
export const contentWithNames = ({ content, ver, ...message }: EditedMessage, myUid: number): string =>
  ver
    ? content.replace(
        TOKEN,
        (...match) => nameToken(match as unknown as RegExpExecArray, message, myUid).text,
      )
    : content

function tokenMarkup({ content, ...message }: EditedMessage, myUid: number): string {
  let markup = ''
  let end = 0
  for (const match of content.matchAll(TOKEN)) {
    const [token] = match
    markup += textMarkup(content.slice(end, match.index))
    markup += nameToken(match, message, myUid).markup ?? textMarkup(token)
    end = match.index + token.length
  }
  return markup + textMarkup(content.slice(end))
}

/** A sent message as the editor shows it again. */
export const messageMarkup = (message: EditedMessage, myUid: number) =>
  message.ver ? tokenMarkup(message, myUid) : markedMarkup(message)
