import { computed, nextTick, onBeforeUnmount, onMounted, ref, watch, type Ref } from 'vue'

type Element = Readonly<Ref<HTMLElement | null>>

/** Height of a row with its margin, in pixels. */
const ROW = 33
/** How far outside the view rows are drawn: a fast wheel doesn't outrun it. */
const MARGIN = 320
/** Rows come and go by so many at a time. */
const STEP = 8

/** Tells lists inside one scrolling view which part of them is near it, in pixels from their own top. */
export function useViewport(scroller: Element, content: Element) {
  const lists = new Map<HTMLElement, (start: number, end: number) => void>()
  let isQueued = false

  function drawNear() {
    isQueued = false
    if (!scroller.value) return
    const view = scroller.value.getBoundingClientRect()
    const tops = [...lists.keys()].map((list) => list.getBoundingClientRect().top)
    for (const [index, show] of [...lists.values()].entries()) {
      show(view.top - MARGIN - tops[index]!, view.bottom + MARGIN - tops[index]!)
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
    follow(list: HTMLElement, show: (start: number, end: number) => void) {
      lists.set(list, show)
      if (!isQueued) void nextTick(drawNear)
      isQueued = true
      return () => void lists.delete(list)
    },
  }
}

type Viewport = ReturnType<typeof useViewport>

/**
 * Draws only the rows near the view and keeps the place of the others, so that a large island opens and scrolls like a
 * small one. A list with rows of other heights is drawn whole.
 */
export function useRowWindow<T>(
  rows: Readonly<Ref<T[]>>,
  { list, isWhole, viewport }: { list: Element; isWhole: Readonly<Ref<boolean>>; viewport: Viewport },
) {
  const from = ref(0)
  const to = ref(0)
  const steps = (pixels: number) => Math.max(0, pixels / ROW / STEP)
  watch(
    list,
    (element, _, onCleanup) => {
      if (!element) return
      const leave = viewport.follow(element, (start, end) => {
        from.value = Math.floor(steps(start)) * STEP
        to.value = Math.ceil(steps(end)) * STEP
      })
      onCleanup(leave)
    },
    { flush: 'post' },
  )
  return {
    drawn: computed(() => (isWhole.value ? rows.value : rows.value.slice(from.value, to.value))),
    /** What the rows that aren't drawn would take up. */
    space: computed(() => {
      if (isWhole.value) return undefined
      const { length } = rows.value
      const above = Math.min(from.value, length)
      const below = Math.max(length - to.value, 0)
      return { paddingTop: `${above * ROW}px`, paddingBottom: `${below * ROW}px` }
    }),
  }
}
