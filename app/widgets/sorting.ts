import type { Ref } from 'vue'
import { bus } from '@/core/bus'
import { store } from '@/core/store'
import { useSortable } from './sortable'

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
  useSortable(list, move, {
    filter: fixed,
    preventOnFilter: false,
    onMove: ({ related }) => mayTake(related),
    animation: 300,
    forceFallback: true,
    fallbackOnBody: true,
    fallbackTolerance: 5,
    scrollSensitivity: 150,
    onStart: () => setDragging(true),
    onEnd: () => setDragging(false),
  })
}
