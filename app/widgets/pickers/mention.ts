/** What a mention names. */
export const MENTION_TYPE = { member: 1, role: 2, everybody: 3, online: 4 } as const

/** A choice of the member picker. For everybody and the online members the id is that of the island. */
export interface Mention {
  mentionTargetType: number
  mentionTargetId: number
  mentionTargetTitle: string
  mentionTargetColor?: string
}
