import { onMounted, onScopeDispose, type Ref } from 'vue'
import type Sortable from 'sortablejs'
import { bus } from '@/core/bus'
import { store } from '@/core/store'

function setDragging(isDragging: boolean) {
  bus.$emit('SWITCH_SHOW_TIPS', !isDragging)
  store.commit('DISABLE_IFRAME', isDragging)
}

/** Lets the user drag the entries of a list; `move` changes the data behind it. */
export function useSorting(list: Ref<HTMLElement | null>, move: (from: number, to: number) => void): void {
  let sortable: Sortable | undefined
  let isOver = false

  onMounted(async () => {
    const { default: SortableList } = await import('sortablejs')
    if (!list.value || isOver) return
    sortable = SortableList.create(list.value, {
      group: 'dragIsland',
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
