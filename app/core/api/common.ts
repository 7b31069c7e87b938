/** Building blocks for the parameters and replies of the API functions. */

import { sessionUid } from '../storage'
import type { Id } from '../types'

export type { Id }

export type InIsland = { islandId: Id }
export type InChannel = { channelId: Id }
export type OfMember = { islandId: Id; userId: Id }

/** Paging by cursor: the first page has no context. */
export type CursorPage = { context?: string; size?: number }
export type CursorList<T> = { list: T[]; hasMore: boolean; context: string }

/** The same with the names of the gateway; the last page has no token. */
export type TokenPage = { pageToken?: string; size?: number }
export type TokenList<T> = { list: T[]; pageToken?: string }

/** Paging by number, counted from 1. */
export type NumberedPage = { p?: number; size?: number }
export type NumberedList<T> = { list: T[]; page: Page }

export interface Page {
  pageCount: number
  pageIndex: number
  pageSize?: number
  count?: number
  previous?: number
  next?: number
  /** The page numbers that a pager offers; 0 stands for a gap. */
  pages?: number[]
}

export const isOwn = ({ uid }: { uid?: Id }) => Number(uid) === sessionUid()
