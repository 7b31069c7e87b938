/** For views whose record changes by itself at a known time, as votes and lotteries do when they end. */
import { computed, watch } from 'vue'
import { ApiError, type RequestOptions } from '@/core/requests/http'
import { QUIET } from './api/common'
import { onShown, useClock, useViewLoad, type ViewQuery } from './view'

const TICK = 1000
/** Between two requests for a change that is late. */
const PAUSE = 5000

/**
 * Loads a record as `useViewLoad` does, and again when its time is up. `dueOf` gives that time, 0 while the service is
 * at work, and nothing for a record that stays. A change that is late is asked for every 5 s, whatever the replies are.
 * While the view is hidden nothing is asked for. `now` is the view's clock, for a countdown.
 *
 * With `dropsRefused` a record that the service refuses when the view shows again goes out of sight; a later refusal
 * takes nothing away. `isRefused` tells refusals from a service out of reach.
 */
export function useLiveLoad<T>(
  load: (query: ViewQuery, options?: RequestOptions) => Promise<T>,
  dueOf: (record: T) => number | undefined,
  { dropsRefused = false } = {},
) {
  let options: RequestOptions | undefined
  let next = Infinity
  /** The service hasn't answered since the view shows. */
  let isNew = false
  onShown(() => void (isNew = true))
  const view = useViewLoad((query) => load(query, options))
  const isRefused = computed(() => {
    const error = view.failure.value
    return error instanceof ApiError && !error.err
  })
  const now = useClock(TICK)

  // Each load, whoever asked for it, sets the time of the next one.
  watch(
    view.state,
    (state) => {
      const isGone = state === 'failed' && isRefused.value
      if (isGone && isNew && dropsRefused) view.data.value = undefined
      if (isGone || state === 'idle') isNew = false
      const due = view.data.value && dueOf(view.data.value)
      if (due === undefined) next = Infinity
      else next = due > Date.now() ? due : Date.now() + PAUSE
    },
    { flush: 'sync' },
  )
  /** Looks again for something that may have changed. */
  function refresh() {
    options = QUIET
    void view.reload()
    options = undefined
  }
  watch(now, (time) => {
    if (time >= next && view.state.value !== 'loading') refresh()
  })
  return { ...view, isRefused, refresh, now }
}
