/** For views: the page keeps each of them alive while others show, so that going back finds them as they were. */
import { onActivated, onDeactivated, onScopeDispose, ref, shallowRef, watch, type Ref } from 'vue'
import { useRoute } from 'vue-router'
import { useLoad } from '@/core/requests'

/** The parameters of a view's address. */
export type ViewQuery = Partial<Record<string, string>>

/**
 * Calls back each time the view shows, with its parameters and whether they are others than before: then what the view
 * holds belongs to something else.
 */
export function onShown(callback: (query: ViewQuery, isOther: boolean) => void): void {
  const route = useRoute()
  const { path } = route
  let isActive = false
  let last = ''

  function show() {
    const isOther = route.fullPath !== last
    last = route.fullPath
    const texts = Object.entries(route.query).map(([name, value]) => [name, String(value ?? '')])
    callback(Object.fromEntries(texts) as ViewQuery, isOther)
  }
  onActivated(() => {
    isActive = true
    show()
  })
  onDeactivated(() => (isActive = false))
  watch(
    () => route.fullPath,
    () => isActive && route.path === path && show(),
  )
}

/** The parameters of the view's own address; they stay while another view shows. */
export function useViewQuery(): Readonly<Ref<ViewQuery>> {
  const query = shallowRef<ViewQuery>({})
  onShown((shown) => (query.value = shown))
  return query
}

/**
 * Loads what a view shows, again at each showing. What was loaded stays in sight meanwhile, unless the address names
 * something else now. Late replies are dropped.
 */
export function useViewLoad<T>(load: (query: ViewQuery) => Promise<T>) {
  const query = shallowRef<ViewQuery>({})
  const { data, state, reload } = useLoad(() => load(query.value))
  onShown((shown, isOther) => {
    if (isOther) data.value = undefined
    query.value = shown
    void reload()
  })
  return { query: query as Readonly<Ref<ViewQuery>>, data, state, reload }
}

/** A clock that stands still while the view is hidden. It also ticks when the view shows. */
export function useClock(interval: number): Readonly<Ref<number>> {
  const now = ref(Date.now())
  let timer: ReturnType<typeof setInterval> | undefined
  const tick = () => (now.value = Date.now())
  const stop = () => clearInterval(timer)
  onActivated(() => {
    tick()
    timer = setInterval(tick, interval)
  })
  onDeactivated(stop)
  onScopeDispose(stop)
  return now
}
