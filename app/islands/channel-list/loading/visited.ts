import { getGifts, getIsland, getIslandChannels, getIslandGadgets } from '@/core/api'
import { keptByIsland } from '@/islands/frame/kept'

/** An island refuses all of these for the same reason, which is told once. */
export const QUIET = { allowToastCode: [] }

/** Asks for everything that the channel list shows of an island. */
export async function askForIsland(islandId: number) {
  const [info, { list: channels, groupList }, { list: gadgets }, { gifts = [] }] = await Promise.all([
    getIsland({ islandId }, QUIET),
    getIslandChannels({ islandId }, QUIET),
    getIslandGadgets({ islandId }, QUIET),
    getGifts({ islandId }, QUIET),
  ])
  return { info, channels, groupList, gadgets, gifts }
}

export type IslandAnswers = Awaited<ReturnType<typeof askForIsland>>

/** What the service last said of the islands that the user has seen. */
export const visitedIslands = keptByIsland<IslandAnswers>()
