/** Places in a ranking: equal counts share a place, and the next one counts everybody before it (1, 2, 2, 4). */
export function ranks(counts: number[]): number[] {
  const places: number[] = []
  for (const [index, count] of counts.entries()) {
    places.push(index > 0 && count === counts[index - 1] ? places[index - 1]! : index + 1)
  }
  return places
}
