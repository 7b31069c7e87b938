import type { RequestOptions } from '@/core/requests/http'

export { allPages, hasRow, isOwn } from '@/core/api/common'

/** Where the next page of a list begins: the `context` of the last reply. */
export type Cursor = {
  context?: string
  size?: number
}

/** For calls whose reply is a list without pages. */
export const WHOLE_LIST = { needs: { list: [] as [] } }
/** For calls that the user hasn't asked for: their refusals are not told. */
export const QUIET: RequestOptions = { allowToastCode: [] }
/** For calls whose reply may have nothing to tell, and then no record. */
export const ANY_RECORD = { needs: {} }

export interface CursorPage<T> {
  list: T[]
  context?: string
  hasMore?: boolean
}
