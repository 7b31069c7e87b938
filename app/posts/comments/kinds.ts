import type { ArticleComment } from '@/core/types'

/** A comment names its post, a reply its comment. */
export const isReply = ({ articleIds }: ArticleComment) => !articleIds

/** Ids stand in records as numbers and as texts. */
export const isSameId = (one: unknown, other: unknown) => String(one) === String(other)
