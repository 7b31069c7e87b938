import { nextTick, onScopeDispose, ref, type Ref } from 'vue'
import type { MessageList } from './message-list'
import { PAGE_SIZE } from './page-reader'

/** A root margin by which all that stands below the view counts as seen: the user has passed it. */
const ALSO_BELOW = '0px 0px 1000000px 0px'

/** Counts what was new when the channel was opened, while the first of it stands above the view. */
export function useUnread(
  listElement: Readonly<Ref<HTMLElement | null>>,
  list: MessageList,
  countAtStart: number,
) {
  const count = ref(0)
  let isOver = countAtStart === 0
  let observer: IntersectionObserver | undefined

  const firstNew = () => list.messages.value.find(({ isFirstNew }) => isFirstNew)

  function clear() {
    isOver = true
    count.value = 0
    observer?.disconnect()
  }

  /** Starts again with messages that turned out to be new only after the channel was opened. */
  function begin(count: number) {
    countAtStart = count
    isOver = false
    return watchFirstNew()
  }

  /** To be called after each page. If more than a page is new, the first new message may still have to be loaded. */
  async function watchFirstNew() {
    observer?.disconnect()
    const target = firstNew() ?? (countAtStart < PAGE_SIZE ? list.first() : undefined)
    await nextTick()
    if (isOver || !listElement.value || !list.first()) return
    const element = target && listElement.value.querySelector(`[id="${target.ids}"]`)
    if (!element) return void (count.value = countAtStart)
    observer = new IntersectionObserver(
      ([entry]) => {
        if (entry?.isIntersecting) clear()
        else count.value = countAtStart
      },
      { root: listElement.value, rootMargin: ALSO_BELOW },
    )
    observer.observe(element)
  }
  onScopeDispose(() => observer?.disconnect())

  return { count, firstNew, clear, begin, watchFirstNew }
}
