import { inject, onScopeDispose, provide, ref, watch, type InjectionKey, type Ref } from 'vue'

const FIRST_ROWS: InjectionKey<Ref<boolean>> = Symbol('first rows')

/** Whether the view that the caller places has something to show; what stands in for it stays until then. */
export function awaitFirstRows(): Readonly<Ref<boolean>> {
  const hasRows = ref(false)
  provide(FIRST_ROWS, hasRows)
  return hasRows
}

/** A view tells here whether its first rows are there, or won't come. */
export function tellFirstRows(areThere: () => boolean): void {
  const hasRows = inject(FIRST_ROWS, undefined)
  if (!hasRows) return
  watch(areThere, (now) => (hasRows.value = now), { immediate: true, flush: 'sync' })
  onScopeDispose(() => (hasRows.value = false))
}
