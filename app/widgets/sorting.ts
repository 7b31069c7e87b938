import { onMounted, onScopeDispose, type Ref } from 'vue'
import type Sortable from 'sortablejs'
import { bus } from '@/core/bus'
import { store } from '@/core/store'

function setDragging(isDragging: boolean) {
  bus.$emit('SWITCH_SHOW_TIPS', !isDragging)
  store.commit('DISABLE_IFRAME', isDragging)
}

interface SortingOptions {
  /** Entries that match this selector can't be picked up. */
  fixed?: string
  /** Whether the dragged entry may take the place of this one. */
  mayTake?: (place: HTMLElement) => boolean
}

/** Lets the user drag the entries of a list; `move` changes the data behind it. */
export function useSorting(
  list: Readonly<Ref<HTMLElement | null>>,
  move: (from: number, to: number) => void,
  { fixed, mayTake = () => true }: SortingOptions = {},
): void {
  let sortable: Sortable | undefined
  let isOver = false

  onMounted(async () => {
    const { default: SortableList } = await import('sortablejs')
    if (!list.value || isOver) return
    sortable = SortableList.create(list.value, {
      filter: fixed,
      preventOnFilter: false,
      onMove: ({ related }) => mayTake(related),
      animation: 300,
      forceFallback: true,
      fallbackOnBody: true,
      fallbackTolerance: 5,
      scrollSensitivity: 150,
      onStart: () => setDragging(true),
      onEnd({ item, from, oldIndex = 0, newIndex = 0 }) {
        setDragging(false)
        if (oldIndex === newIndex) return
        // The page's elements belong to the framework, which moves them when the data has moved.
        item.remove()
        from.insertBefore(item, from.children[oldIndex] ?? null)
        move(oldIndex, newIndex)
      },
    })
  })
  onScopeDispose(() => {
    isOver = true
    sortable?.destroy()
  })
}
