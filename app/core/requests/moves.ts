type Id = number | string

/** Where something stands in a list: in front of an entry, behind one, or at the end. */
export interface Place<Key = Id> {
  before?: Key
  after?: Key
}
/** A step in a list that is saved whole. */
export interface Move extends Place {
  id: Id
}

type Entry = { id: Id }

/** On its way down an entry goes behind the last one that it passes, on its way up in front of it. */
export function moveOf(list: readonly Entry[], from: number, to: number): Move {
  const { id } = list[from]!
  const passed = list[to]!.id
  return to > from ? { id, after: passed } : { id, before: passed }
}

/**
 * The list with `moved` in its place. Others may have changed the list: when the neighbour has gone, an entry stays
 * where it is, and one that comes from another list goes to the end.
 */
export function withPlaced<T, Key>(
  list: readonly T[],
  moved: T,
  { before, after }: Place<Key>,
  keyOf: (one: T) => Key,
): T[] {
  const others = list.filter((one) => one !== moved)
  const neighbour = after ?? before
  const place = others.findIndex((one) => keyOf(one) === neighbour)
  if (place >= 0) return others.toSpliced(after === undefined ? place : place + 1, 0, moved)
  return neighbour !== undefined && list.includes(moved) ? [...list] : [...others, moved]
}

/** Takes the user's steps in the order as it is by now, which others may have changed. */
export const withMoves = <T extends Entry>(list: readonly T[], moves: readonly Move[]): T[] =>
  moves.reduce<T[]>(
    (order, { id, ...place }) => {
      const moved = order.find((one) => one.id === id)
      return moved ? withPlaced<T, Id>(order, moved, place, (one) => one.id) : order
    },
    [...list],
  )
