import { computed, nextTick, ref, watch, type Ref } from 'vue'

type Element = Readonly<Ref<HTMLElement | null>>

/** How far outside the view rows are drawn: a fast wheel doesn't outrun it. */
const MARGIN = 320
/** The drawn part moves by so much at a time. */
const STEP = 256

/** Tells lists inside one scrolling view which part of them is near it, in pixels from their own top. */
export function useViewport(scroller: Element, content: Element) {
  const lists = new Map<HTMLElement, (start: number, end: number) => void>()
  let isQueued = false

  function drawNear() {
    isQueued = false
    const view = scroller.value?.getBoundingClientRect()
    // A hidden list stays as it was last seen.
    if (!view?.height) return
    const tops = [...lists.keys()].map((list) => list.getBoundingClientRect().top)
    for (const [index, show] of [...lists.values()].entries()) {
      show(view.top - MARGIN - tops[index]!, view.bottom + MARGIN - tops[index]!)
    }
  }

  // Like scroll events these come before the frame is painted, so no frame shows an empty place.
  const sizes = new ResizeObserver(drawNear)
  watch(
    [scroller, content],
    (elements, _, onCleanup) => {
      for (const element of elements) if (element) sizes.observe(element)
      onCleanup(() => sizes.disconnect())
    },
    { flush: 'post' },
  )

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

interface RowWindow<T> {
  list: Element
  /** Height of a row with its margin, in pixels. */
  heightOf: (row: T) => number
  viewport: ReturnType<typeof useViewport>
}

/**
 * Draws only the rows near the view, so that a long list opens and scrolls like a short one. The list has the class
 * `row-window`, which keeps the place of the others.
 */
export function useRowWindow<T>(rows: Readonly<Ref<T[]>>, { list, heightOf, viewport }: RowWindow<T>) {
  const start = ref(0)
  const end = ref(0)
  watch(
    list,
    (element, _, onCleanup) => {
      if (!element) return
      const leave = viewport.follow(element, (from, to) => {
        start.value = Math.max(0, Math.floor(from / STEP) * STEP)
        end.value = Math.max(0, Math.ceil(to / STEP) * STEP)
      })
      onCleanup(leave)
    },
    { flush: 'post' },
  )

  /** Where each row begins, and behind them the end of the last one. */
  const tops = computed(() => {
    let top = 0
    return [0, ...rows.value.map((row) => (top += heightOf(row)))]
  })
  const from = computed(() => tops.value.findLastIndex((top) => top <= start.value))
  const to = computed(() => {
    const index = tops.value.findIndex((top) => top >= end.value)
    return index < 0 ? rows.value.length : index
  })
  return {
    drawn: computed(() => rows.value.slice(from.value, to.value)),
    /** What the rows that aren't drawn take up. */
    space: computed(() => {
      const above = tops.value[from.value]!
      const below = tops.value.at(-1)! - tops.value[to.value]!
      return `--above: ${above}px; --below: ${below}px`
    }),
  }
}
