export { allPages, hasRow, isOwn } from '@/core/api/common'
export { QUIET } from '@/core/requests/http'

/** Where the next page of a list begins: the `context` of the last reply. */
export type Cursor = {
  context?: string
  size?: number
}

/** For calls whose reply is a list without pages. */
export const WHOLE_LIST = { needs: { list: [] as [] } }
/** For calls whose reply may have nothing to tell, and then no record. */
export const ANY_RECORD = { needs: {} }

export interface CursorPage<T> {
  list: T[]
  context?: string
  hasMore?: boolean
}
