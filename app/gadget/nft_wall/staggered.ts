import type { ObjectDirective } from 'vue'

const GAP = 12
const sizes = new ResizeObserver((entries) => {
  for (const { target, borderBoxSize } of entries) {
    const height = borderBoxSize[0]?.blockSize
    // A view that rests has no size, and keeps its place.
    if (height) (target as HTMLElement).style.gridRowEnd = `span ${Math.ceil(height) + GAP}`
  }
})

/** For the tiles of a dense grid whose rows are 1 px high: each goes where there is room first. */
export const vStaggered: ObjectDirective<HTMLElement> = {
  mounted: (tile) => sizes.observe(tile),
  unmounted: (tile) => sizes.unobserve(tile),
}
