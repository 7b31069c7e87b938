/** Whether a 64-bit id, written in decimal digits, is above another. */
export const isAfter = (ids: string, other: string) =>
  ids.length === other.length ? ids > other : ids.length > other.length

type Listed = { ids?: string }

/** Where a message goes in a list: before those with a later id, else to the end. Local copies have no id. */
export function placeIn(list: readonly Listed[], { ids }: Listed): number {
  const next = ids ? list.findIndex((one) => one.ids && isAfter(one.ids, ids)) : -1
  return next < 0 ? list.length : next
}
