import { checkFields } from '@/core/requests/records'
import type { ChannelMessage } from '@/core/types'

type Mentions = Pick<ChannelMessage, 'mentionUsers' | 'mentionRoles' | 'mentionChannels' | 'mentionAll'>

/** An entry of `mentionTargetsJson` or of `hashtagJson`: where the content shows a mention, and of whom or what. */
interface Entry {
  s: number
  l: number
  mentionTargetId?: string | number
  mentionTargetType?: number | string
  /** The app link of a channel. */
  u?: string
}

const TARGET = { user: 1, role: 2, everybody: 3 } as const

/** One list that can't be read spoils both: the text stays as it is. */
function readEntries(...lists: (string | undefined)[]): Entry[] {
  try {
    return lists
      .flatMap((list) => checkFields(JSON.parse(list || '[]') as Entry[]))
      .filter((entry) => entry?.s >= 0 && entry.l > 0)
      .sort((one, other) => one.s - other.s)
  } catch {
    return []
  }
}

/** Content of version 0, which carries its mentions as two lists of offsets, as content with mention tokens. */
export function convertToRhombusContent(
  content: string,
  hashtagJson?: string,
  mentionTargetsJson?: string,
): { content: string } & Mentions {
  const entries = readEntries(hashtagJson, mentionTargetsJson)
  if (!entries.length) return { content, mentionAll: 0 }

  const mentionUsers: NonNullable<Mentions['mentionUsers']> = []
  const mentionRoles: NonNullable<Mentions['mentionRoles']> = []
  const mentionChannels: NonNullable<Mentions['mentionChannels']> = []
  let mentionAll = 0

  function toToken({ mentionTargetId, mentionTargetType, u }: Entry, covered: string): string {
    const name = covered.slice(1)
    if (mentionTargetId === undefined) {
      const id = Number(/channel\?id=(\d+)/.exec(u ?? '')?.[1] ?? 0)
      mentionChannels.push({ id, title: name })
      return `<#${id}>`
    }
    const id = Number(mentionTargetId)
    switch (Number(mentionTargetType)) {
      case TARGET.user:
        mentionUsers.push({ uid: id, nickName: name })
        return `<@!${id}>`
      case TARGET.role:
        mentionRoles.push({ id, title: name })
        return `<@&${id}>`
      case TARGET.everybody:
        mentionAll = 1
        return '<@all>'
      default:
        return covered
    }
  }

  let converted = ''
  let end = 0
  for (const entry of entries) {
    // Of a long message only the beginning may be here.
    if (entry.s < end || entry.s + entry.l > content.length) continue
    converted += content.slice(end, entry.s) + toToken(entry, content.slice(entry.s, entry.s + entry.l))
    end = entry.s + entry.l
  }
  return { content: converted + content.slice(end), mentionUsers, mentionRoles, mentionChannels, mentionAll }
}
