import type { Page } from 'playwright-core'
import { openKivo } from '../harness/kivo'

const OWNER = '阿狸不熬夜'
export const NEIGHBOUR = { islandId: 1002, row: '组队大厅' }

interface Place {
  islandId: number
  row: string
}

/** Opens an island and gives the milliseconds until its first channel is painted. */
export const open = (page: Page, { islandId, row }: Place) =>
  page.evaluate(
    async ([path, label]) => {
      const start = performance.now()
      location.hash = path!
      while (
        !document.querySelector(
          `[role=treeitem]:is([aria-label="${label}"], [aria-label^="${label}，"]) .row`,
        )
      ) {
        await new Promise((done) => setTimeout(done))
      }
      await new Promise((done) => requestAnimationFrame(() => setTimeout(done)))
      return performance.now() - start
    },
    [`/channel/${islandId}/0`, row],
  )

/** Opens a client whose user owns islands of any size. */
export async function withIsland<T>(
  measure: (page: Page, add: (channels: number, groups?: number) => Promise<Place>) => Promise<T>,
) {
  const kivo = await openKivo()
  try {
    const { page } = await kivo.open(OWNER)
    const add = async (channels: number, groups?: number) => {
      const order = { method: 'POST', body: JSON.stringify({ channels, groups, members: 50, messages: 50 }) }
      const reply = await fetch(`${kivo.service.origin}/dev/island`, order)
      return { ...((await reply.json()) as { islandId: number }), row: '频道 1' }
    }
    await open(page, NEIGHBOUR)
    return await measure(page, add)
  } finally {
    await kivo.close()
  }
}
