import { computed, reactive, ref, watch, type Ref } from 'vue'
import { useTimers } from '@/core/page/lifetime'
import { store } from '@/core/store'
import { hasIslandFailed } from './island-failure'
import { useRouteIds } from '@/core/page/route-ids'

/** After this time the user sees that an island loads. */
const PATIENCE = 300

/** The island of the address once `PATIENCE` is over, else 0. */
const lateIsland = ref(0)

/** Tells when the island of the address is late. The page that shows islands asks for it once. */
export function watchPatience(): void {
  const { islandId } = useRouteIds()
  const { after } = useTimers()
  let cancel = () => {}
  watch(
    islandId,
    (id) => {
      cancel()
      lateIsland.value = 0
      cancel = after(PATIENCE, () => (lateIsland.value = id))
    },
    { immediate: true },
  )
}

export function useIslandLate(): Readonly<Ref<boolean>> {
  const { islandId } = useRouteIds()
  return computed(() => islandId.value > 0 && lateIsland.value === islandId.value)
}

/** Follows a view; when it leads to an island, the last one stays until that island is there or late. */
export function useLastView<T>(view: Readonly<Ref<T>>): Readonly<Ref<T>> {
  const { islandId } = useRouteIds()
  const isLate = useIslandLate()
  const isWaiting = computed(
    () =>
      islandId.value > 0 &&
      store.state.island.island.id !== islandId.value &&
      !isLate.value &&
      !hasIslandFailed.value,
  )
  const shown = ref(view.value) as Ref<T>
  watch([view, isWaiting], () => {
    if (!isWaiting.value) shown.value = view.value
  })
  return shown
}

/** The views that have been on show. The others need not be there yet; the first view comes sooner without them. */
export function useSeenViews<T extends string>(view: Readonly<Ref<T>>): ReadonlySet<string> {
  const seen = reactive(new Set<string>())
  watch(view, (name) => seen.add(name), { immediate: true, flush: 'sync' })
  return seen
}
