import type { Island } from '@/core/types'
import type { IslandFolders } from '@/core/utils/island-data'
import { getIslandDefaultVisitChannelId } from '@/core/utils/islands'

export { orderIslands } from '@/core/utils/island-data'

/** An island in the column. Only the one that the user visits may lack the membership. */
export type ColumnIsland = Island & { isMember: boolean; unread: boolean }

/** Where an island opens: at its last view, else at its default channel. */
export const islandPath = (island: Island) =>
  `/channel/${island.id}/${getIslandDefaultVisitChannelId(island)}`

/** The column's order as the service keeps it: one folder an island. */
export const toFolders = (islands: Pick<Island, 'id'>[]): IslandFolders => ({
  list: islands.map(({ id }) => ({ islandIds: [id] })),
})

/** Whether an island has content that the user hasn't seen; one never visited on this machine shows none. */
export const hasNews = (latestContent = 0, lastVisit = 0) => lastVisit > 0 && latestContent > lastVisit

/** Puts an island on top, or in the place of its older record. */
export function putIsland(islands: ColumnIsland[], island: ColumnIsland): void {
  const index = islands.findIndex(({ id }) => id === island.id)
  if (index < 0) islands.unshift(island)
  else islands[index] = island
}
