/** For views: the page keeps each of them alive while others show, so that going back finds them as they were. */
import {
  getCurrentInstance,
  nextTick,
  onActivated,
  onBeforeUnmount,
  onDeactivated,
  onMounted,
  ref,
  shallowRef,
  watch,
  type Ref,
} from 'vue'
import { onBeforeRouteLeave, useRoute } from 'vue-router'
import { useLoad } from '@/core/requests'

/** The parameters of a view's address. */
export type ViewQuery = Partial<Record<string, string>>

/**
 * Runs `start` whenever the calling component comes into sight, with its view or later than it, and `stop` when it goes
 * out of it. Gives whether it is in sight.
 */
export function whileShown(start = () => {}, stop = () => {}): () => boolean {
  const self = getCurrentInstance()?.proxy
  let isShown = false
  function show() {
    // What mounts in a hidden view stands outside the page until that view shows again.
    if (isShown || !self?.$el.isConnected) return
    isShown = true
    start()
  }
  function hide() {
    if (isShown) stop()
    isShown = false
  }
  onMounted(show)
  onActivated(show)
  onDeactivated(hide)
  onBeforeUnmount(hide)
  return () => isShown
}

/**
 * Calls back each time the view shows, with its parameters and whether they are others than before: then what the view
 * holds belongs to something else.
 */
export function onShown(callback: (query: ViewQuery, isOther: boolean) => void): void {
  const route = useRoute()
  let last = ''

  function show() {
    const isOther = route.fullPath !== last
    last = route.fullPath
    const texts = Object.entries(route.query).map(([name, value]) => [name, String(value ?? '')])
    callback(Object.fromEntries(texts) as ViewQuery, isOther)
  }
  const isShown = whileShown(show)
  // An address of another view hides this one first.
  const follow = () => isShown() && route.fullPath !== last && show()
  watch(
    () => route.fullPath,
    () => nextTick(follow),
  )
}

/**
 * For views that keep their list or form while the user is in one of the `visited` views, by route names: `begin` is
 * called at every showing but the way back from there, which `comeBack` hears of.
 */
export function onFresh(
  visited: string[],
  begin: (query: ViewQuery) => void,
  comeBack = (_query: ViewQuery) => {},
): void {
  let isVisiting = false
  onBeforeRouteLeave(({ name }) => void (isVisiting = visited.includes(String(name))))
  onShown((query, isOther) => {
    const isBack = isVisiting && !isOther
    isVisiting = false
    if (isBack) comeBack(query)
    else begin(query)
  })
}

/** The parameters of the view's own address; they stay while another view shows. */
export function useViewQuery(): Readonly<Ref<ViewQuery>> {
  const query = shallowRef<ViewQuery>({})
  onShown((shown) => (query.value = shown))
  return query
}

/**
 * Loads what a view shows, again at each showing. What was loaded stays in sight meanwhile, unless the address names
 * something else now. Late replies are dropped. `load` writes nothing: that is for `onLoaded`, which hears only of
 * replies that count.
 */
export function useViewLoad<T>(load: (query: ViewQuery) => Promise<T>, onLoaded?: (record: T) => void) {
  const query = shallowRef<ViewQuery>({})
  const { data, ...loading } = useLoad(() => load(query.value), onLoaded)
  onShown((shown, isOther) => {
    if (isOther) data.value = undefined
    query.value = shown
    void loading.reload()
  })
  return { query: query as Readonly<Ref<ViewQuery>>, data, ...loading }
}

/**
 * A form over a stored record. Each visit begins without one, and it is filled once, from a record that was asked for
 * then: nobody types before, and no late reply writes into it. On the way back from one of the `visited` views, by
 * route names, it is as it was left. `formOf` gives nothing for what can't be edited.
 */
export function useViewForm<T, Form extends object>(
  load: (query: ViewQuery) => Promise<T>,
  formOf: (record: T) => Form | undefined,
  visited: string[] = [],
) {
  const query = shallowRef<ViewQuery>({})
  const form = ref() as Ref<Form | undefined>
  const { data, state, reload } = useLoad(
    () => load(query.value),
    (record) => (form.value = formOf(record)),
  )
  onFresh(visited, (fresh) => {
    query.value = fresh
    data.value = undefined
    form.value = undefined
    void reload()
  })
  return { query: query as Readonly<Ref<ViewQuery>>, data, form, state, reload }
}

/** A clock that stands still while the view is hidden. It also ticks when the view shows. */
export function useClock(interval: number): Readonly<Ref<number>> {
  const now = ref(Date.now())
  let timer: ReturnType<typeof setInterval> | undefined
  const tick = () => (now.value = Date.now())
  whileShown(
    () => {
      tick()
      timer = setInterval(tick, interval)
    },
    () => clearInterval(timer),
  )
  return now
}
