import { getIsland, getIslandChannels, getIslandGadgets } from '@/core/api'
import { isUnanswered, mayPass } from '@/core/requests/failures'
import { QUIET } from '@/core/requests/http'
import type { IslandGadget } from '@/core/types'
import { keptByIsland } from '@/islands/frame/kept'

/** A question that fails later than this isn't repeated at once: the user has waited long enough. */
const SOON_MS = 5000

/** One lost answer is no outage: the same question is asked once more at once. */
async function askTwice<T>(ask: () => Promise<T>): Promise<T> {
  const start = performance.now()
  try {
    return await ask()
  } catch (error) {
    if (!isUnanswered(error) || performance.now() - start > SOON_MS) throw error
    return ask()
  }
}

/**
 * Asks for everything that the channel list shows of an island. It opens without its gadgets, too: those known before
 * stay, and `isComplete` tells whether it is worth asking again.
 */
export async function askForIsland(islandId: number) {
  let isComplete = true
  const [info, { list: channels, groupList }, { list: gadgets }] = await Promise.all([
    askTwice(() => getIsland({ islandId }, QUIET)),
    askTwice(() => getIslandChannels({ islandId }, QUIET)),
    askTwice(() => getIslandGadgets({ islandId }, QUIET)).catch((error): { list: IslandGadget[] } => {
      isComplete = !mayPass(error)
      return { list: visitedIslands.get(islandId)?.gadgets ?? [] }
    }),
  ])
  return { info, channels, groupList, gadgets, isComplete }
}

export type IslandAnswers = Awaited<ReturnType<typeof askForIsland>>

/** What the service last said of the islands that the user has seen. */
export const visitedIslands = keptByIsland<IslandAnswers>()
