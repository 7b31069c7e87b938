import { nextTick, onBeforeUnmount, onMounted, type Ref } from 'vue'

/** How far outside the view rows are drawn, in pixels: a fast wheel doesn't outrun it. */
const MARGIN = 320

/** Draws at least the next `height` pixels of the rows whose place an element keeps. */
type Draw = (height: number) => void

/**
 * Lets a long list draw its rows when they first come near the view. Until then one element keeps their place, so that
 * opening a large island costs no more than what it shows.
 */
export function useNearRows(
  scroller: Readonly<Ref<HTMLElement | null>>,
  content: Readonly<Ref<HTMLElement | null>>,
) {
  const places = new Map<HTMLElement, Draw>()
  let isQueued = false

  function drawNear() {
    isQueued = false
    if (!scroller.value || places.size === 0) return
    const view = scroller.value.getBoundingClientRect()
    for (const [place, draw] of places) {
      const { top, bottom } = place.getBoundingClientRect()
      if (bottom > view.top - MARGIN && top < view.bottom + MARGIN) draw(view.bottom + MARGIN - top)
    }
  }

  // Like scroll events these come before the frame is painted, so no frame shows an empty place.
  const sizes = new ResizeObserver(drawNear)
  onMounted(() => {
    for (const { value } of [scroller, content]) if (value) sizes.observe(value)
  })
  onBeforeUnmount(() => sizes.disconnect())

  return {
    drawNear,
    drawAll: () => places.forEach((draw) => draw(Infinity)),
    keepPlace(place: HTMLElement, draw: Draw) {
      places.set(place, draw)
      if (!isQueued) void nextTick(drawNear)
      isQueued = true
    },
    leavePlace: (place: HTMLElement) => void places.delete(place),
  }
}
