/** For views whose record changes by itself at a known time, as votes and lotteries do when they end. */
import { watch } from 'vue'
import type { RequestOptions } from '@/core/http'
import { useClock, useViewLoad, type ViewQuery } from './view'

const TICK = 1000
/** Between two requests for a change that is late. */
const PAUSE = 5000
/** Nobody has asked for these requests, so their refusals are not told. */
const QUIET: RequestOptions = { allowToastCode: [] }

/**
 * Loads a record as `useViewLoad` does, and again when its time is up. `dueOf` gives that time, 0 while the service is
 * at work, and nothing for a record that stays. A change that is late is asked for every 5 s, whatever the replies are.
 * While the view is hidden nothing is asked for. `now` is the view's clock, for a countdown.
 */
export function useLiveLoad<T>(
  load: (query: ViewQuery, options?: RequestOptions) => Promise<T>,
  dueOf: (record: T) => number | undefined,
) {
  let options: RequestOptions | undefined
  let next = Infinity
  const view = useViewLoad((query) => load(query, options))
  const now = useClock(TICK)

  // Each load, whoever asked for it, sets the time of the next one.
  watch(
    view.state,
    () => {
      const due = view.data.value && dueOf(view.data.value)
      if (due === undefined) next = Infinity
      else next = due > Date.now() ? due : Date.now() + PAUSE
    },
    { flush: 'sync' },
  )
  watch(now, (time) => {
    if (time < next || view.state.value === 'loading') return
    options = QUIET
    void view.reload()
    options = undefined
  })
  return { ...view, now }
}
