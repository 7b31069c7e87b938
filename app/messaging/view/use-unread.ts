import { nextTick, onScopeDispose, ref, type Ref } from 'vue'
import type { MessageList } from './message-list'

const PAGE_SIZE = 50

/** Counts what was new when the channel was opened, until the first of it comes into view. */
export function useUnread(
  listElement: Readonly<Ref<HTMLElement | null>>,
  list: MessageList,
  countAtStart: number,
) {
  const count = ref(countAtStart)
  let observer: IntersectionObserver | undefined

  const firstNew = () => list.messages.value.find(({ isFirstNew }) => isFirstNew)

  function clear() {
    count.value = 0
    observer?.disconnect()
  }

  /** To be called after each page. Without a first new message all that is new fits on the page, or begins above it. */
  async function watchFirstNew() {
    observer?.disconnect()
    const target = firstNew() ?? (count.value < PAGE_SIZE ? list.messages.value[0] : undefined)
    if (!count.value || !target?.ids) return
    await nextTick()
    const element = listElement.value?.querySelector(`[id="${target.ids}"]`)
    if (!element || !listElement.value) return
    observer = new IntersectionObserver(
      ([entry]) => {
        if (entry?.isIntersecting) clear()
      },
      { root: listElement.value },
    )
    observer.observe(element)
  }
  onScopeDispose(() => observer?.disconnect())

  return { count, firstNew, clear, watchFirstNew }
}
