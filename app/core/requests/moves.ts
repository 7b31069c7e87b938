type Id = number | string

/** A step in a list that is saved whole: an entry goes in front of another one, or to the end. */
export interface Move {
  id: Id
  before?: Id
}

type Entry = { id: Id }

export const moveOf = (list: readonly Entry[], from: number, to: number): Move => ({
  id: list[from]!.id,
  before: list.toSpliced(from, 1)[to]?.id,
})

/** Takes the user's steps in the order as it is by now, which others may have changed. */
export const withMoves = <T extends Entry>(list: readonly T[], moves: readonly Move[]): T[] =>
  moves.reduce<T[]>(
    (order, { id, before }) => {
      const moved = order.find((one) => one.id === id)
      if (!moved) return order
      const others = order.filter((one) => one !== moved)
      const place = others.findIndex((one) => one.id === before)
      return others.toSpliced(place < 0 ? others.length : place, 0, moved)
    },
    [...list],
  )
