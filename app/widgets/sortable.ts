import { onScopeDispose, watch, type Ref } from 'vue'
import type Sortable from 'sortablejs'

/**
 * Lets the user drag the entries of a list, which may come later than the component; `move` changes the data behind it.
 * `options` are those of the library.
 */
export function useSortable(
  list: Readonly<Ref<HTMLElement | null>>,
  move: (from: number, to: number) => void,
  { onEnd, ...options }: Omit<Sortable.Options, 'onEnd'> & { onEnd?: () => void } = {},
): void {
  let sortable: Sortable | undefined
  const stop = () => sortable?.destroy()

  watch(
    list,
    async (element) => {
      stop()
      sortable = undefined
      if (!element) return
      const { default: SortableList } = await import('sortablejs')
      if (list.value !== element) return
      sortable = SortableList.create(element, {
        ...options,
        onEnd({ item, from, oldIndex = 0, newIndex = 0 }) {
          onEnd?.()
          if (oldIndex === newIndex) return
          // The page's elements belong to the framework, which moves them when the data has moved.
          item.remove()
          from.insertBefore(item, from.children[oldIndex] ?? null)
          move(oldIndex, newIndex)
        },
      })
    },
    { flush: 'post' },
  )
  onScopeDispose(stop)
}
