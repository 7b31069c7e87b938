import type { Island } from '@/core/types'
import { getIslandDefaultVisitChannelId } from '@/core/utils/islands'

/** An island in the column. Only the one that the user visits may lack the membership. */
export type ColumnIsland = Island & { isMember: boolean; unread: boolean }

/** Where an island opens: at its last view, else at its default channel. */
export const islandPath = (island: Island) =>
  `/channel/${island.id}/${getIslandDefaultVisitChannelId(island)}`

/** The saved order: folders, each with its islands. */
export interface IslandFolders {
  list?: { islandIds: number[] }[]
}

/** Islands in their saved order; those that it doesn't name follow in the order of the service. */
export function orderIslands<T extends Pick<Island, 'id'>>(islands: T[], folders?: IslandFolders): T[] {
  const left = new Map(islands.map((island) => [island.id, island]))
  const saved = (folders?.list ?? []).flatMap(({ islandIds }) => islandIds ?? [])
  const placed = saved.flatMap((id) => {
    const island = left.get(id)
    left.delete(id)
    return island ?? []
  })
  return [...placed, ...left.values()]
}

/** The column's order as the service keeps it: one folder an island, without the one that is only visited. */
export const toFolders = (islands: Pick<ColumnIsland, 'id' | 'isMember'>[]): IslandFolders => ({
  list: islands.filter(({ isMember }) => isMember).map(({ id }) => ({ islandIds: [id] })),
})

/** Whether an island has content that the user hasn't seen; one never visited on this machine shows none. */
export const hasNews = (latestContent = 0, lastVisit = 0) => lastVisit > 0 && latestContent > lastVisit

/** Puts an island on top, or in the place of its older record. */
export function putIsland(islands: ColumnIsland[], island: ColumnIsland): void {
  const place = islands.findIndex(({ id }) => id === island.id)
  if (place < 0) islands.unshift(island)
  else islands[place] = island
}
