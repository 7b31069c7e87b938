/** Where the next page of a list begins: the `context` of the last reply. */
export type Cursor = {
  context?: string
  size?: number
}

/** For calls whose reply is a list without pages. */
export const WHOLE_LIST = { needs: { list: [] as [] } }

export interface CursorPage<T> {
  list: T[]
  context?: string
  hasMore?: boolean
}
