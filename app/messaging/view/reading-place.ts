import type { Ref } from 'vue'

/**
 * Keeps what the user reads in place when rows above it come, go or grow, for Safari: other browsers do so by
 * themselves.
 */
export function createReadingPlace(
  list: Readonly<Ref<HTMLElement | null>>,
  content: Readonly<Ref<HTMLElement | null>>,
) {
  const isNeeded = !CSS.supports('overflow-anchor', 'auto')
  let row: Element | undefined
  let heightAbove = 0
  const topOf = (element: Element) => element.getBoundingClientRect().top

  return {
    isNeeded,
    /** Notes which row is the first in view. */
    note() {
      if (!isNeeded) return
      const edge = topOf(list.value!)
      const isRead = (one: Element) => one.getBoundingClientRect().bottom > edge && !one.matches('.edge')
      row = [...content.value!.children].find(isRead)
      if (row) heightAbove = topOf(row) - topOf(content.value!)
    },
    /** Moves the list by as much as the noted row has moved in it, except at the very top, as in other browsers. */
    keep() {
      if (!row?.isConnected || list.value!.scrollTop < 1) return
      const way = topOf(row) - topOf(content.value!) - heightAbove
      if (way) list.value!.scrollTop += way
    },
  }
}
