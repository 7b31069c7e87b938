import { watch } from 'vue'
import { store } from '@/core/store'
import { whenIdle } from '@/core/utils/frames'

const USUAL_TIME = 1500
const ISLAND_TIME = 1000

/** Settles when the first view is there, or should be. What that view doesn't need waits, so that it comes sooner. */
export const firstViewShown = new Promise<void>((resolve) => {
  setTimeout(() => whenIdle(resolve), USUAL_TIME)
})

/** Settles as soon as an island is on show. What keeps it current need not hold it up. */
export const firstIslandShown = new Promise<void>((resolve) => {
  setTimeout(resolve, ISLAND_TIME)
  const afterPaint = () => requestAnimationFrame(() => setTimeout(resolve))
  watch(() => store.state.island.island.id, afterPaint, { once: true })
})
