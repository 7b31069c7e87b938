import type { ObjectDirective } from 'vue'

export interface LoadScrollOptions {
  direction?: 'down'
  /** How near to its end the element asks for more, in pixels. */
  distance?: number
  hasMore?: boolean
  /** A load is under way. */
  wait?: boolean
  callback?: () => void
}

const bound = new WeakMap<Element, LoadScrollOptions>()
/** Where the content of a list ended that was too short to be scrolled. */
const shortEnds = new WeakMap<Element, number>()

function onScroll({ currentTarget }: Event) {
  const element = currentTarget as Element
  const { distance = 100, wait, callback } = bound.get(element) ?? {}
  if (!wait && element.scrollTop > element.scrollHeight - element.clientHeight - distance) callback?.()
}

/** A first page that doesn't fill a tall window leaves nothing to scroll, so the next one is asked for right away. */
function fill(element: Element) {
  const { hasMore, wait, callback } = bound.get(element) ?? {}
  const last = element.lastElementChild
  if (!hasMore || wait || !last || element.clientHeight === 0) return
  if (element.scrollHeight > element.clientHeight) return
  const end = last.getBoundingClientRect().bottom - element.getBoundingClientRect().top
  // After a failed load nothing is new, and it would ask without end.
  if (end === shortEnds.get(element)) return
  shortEnds.set(element, end)
  callback?.()
}

/** A window that grows may show more than a page. */
const sizes = new ResizeObserver((changes) => changes.forEach(({ target }) => fill(target)))

function bind(element: Element, options: LoadScrollOptions | undefined) {
  bound.set(element, options ?? {})
  if (options?.hasMore) element.addEventListener('scroll', onScroll, { passive: true })
  else element.removeEventListener('scroll', onScroll)
}

/** Asks for more when the element is scrolled near to its end. */
export const vLoadscroll: ObjectDirective<HTMLElement, LoadScrollOptions | undefined> = {
  mounted(element, { value }) {
    bind(element, value)
    sizes.observe(element)
  },
  updated(element, { value }) {
    bind(element, value)
    fill(element)
  },
  beforeUnmount(element) {
    bind(element, undefined)
    sizes.unobserve(element)
  },
}
