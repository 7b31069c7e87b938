import type { MemberUpdate } from '@/core/bus'
import type { Article, ArticleComment } from '@/core/types'

type Known = Record<string, unknown>

const isFlag = (value: unknown) => typeof value === 'boolean'
const isGiven = (value: unknown) => value !== undefined

/** Which changes of a member a post or a comment takes over, and when. */
const FIELDS: [name: string, isTaken: (value: unknown) => boolean][] = [
  ['avatarUrl', Boolean],
  ['auditAvatarUrl', Boolean],
  ['nickName', Boolean],
  ['auditNickName', Boolean],
  ['color', isGiven],
  ['usingNftAvatar', isGiven],
  ['fancyColor', isGiven],
  ['member', isFlag],
]
/** What a reply knows of the user whom it answers. */
const OF_ANSWERED = ['nickName', 'auditNickName', 'color', 'fancyColor', 'member']

const capital = (name: string) => name[0]!.toUpperCase() + name.slice(1)

/** Shows a member's new name, picture and colour on what the member has written, and in answers to it. */
export function updateAuthor(record: Article | ArticleComment, { userId, data = {} }: MemberUpdate): void {
  const target = record as unknown as Known
  // A member has a name of its own in every island.
  if (data.islandId && record.islandId && data.islandId !== record.islandId) return
  const news = FIELDS.filter(([name, isTaken]) => isTaken((data as Known)[name])).map(([name]) => name)
  for (const name of news) {
    const value = (data as Known)[name]
    if (target.uid === userId) target[name] = value
    if (target.repliedUid === userId && OF_ANSWERED.includes(name)) target[`replied${capital(name)}`] = value
  }
}
