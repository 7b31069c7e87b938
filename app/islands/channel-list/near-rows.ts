import { nextTick, onBeforeUnmount, onMounted, type Ref } from 'vue'

/** How far outside the view rows are drawn, in pixels: a fast wheel doesn't outrun it. */
const MARGIN = 320

/**
 * Lets the rows of a long list draw their content when they first come near the view. Until then a row only keeps its
 * place, so that opening a large island costs no more than what it shows.
 */
export function useNearRows(
  scroller: Readonly<Ref<HTMLElement | null>>,
  content: Readonly<Ref<HTMLElement | null>>,
) {
  const waiting = new Map<HTMLElement, () => void>()
  let isQueued = false

  function drawNear() {
    isQueued = false
    if (!scroller.value || waiting.size === 0) return
    const view = scroller.value.getBoundingClientRect()
    for (const [row, draw] of waiting) {
      const { top, bottom } = row.getBoundingClientRect()
      if (bottom < view.top - MARGIN || top > view.bottom + MARGIN) continue
      waiting.delete(row)
      draw()
    }
  }

  // Like scroll events these come before the frame is painted, so no frame shows a row without its content.
  const sizes = new ResizeObserver(drawNear)
  onMounted(() => {
    for (const { value } of [scroller, content]) if (value) sizes.observe(value)
  })
  onBeforeUnmount(() => sizes.disconnect())

  return {
    drawNear,
    whenNear(row: HTMLElement, draw: () => void) {
      waiting.set(row, draw)
      if (!isQueued) void nextTick(drawNear)
      isQueued = true
    },
    forget: (row: HTMLElement) => void waiting.delete(row),
  }
}
