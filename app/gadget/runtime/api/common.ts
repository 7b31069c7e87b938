/** Where the next page of a list begins: the `context` of the last reply. */
export type Cursor = {
  context?: string
  size?: number
}

export interface CursorPage<T> {
  list: T[]
  context?: string
  hasMore?: boolean
}
