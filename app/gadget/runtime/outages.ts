import { bus } from './bus'

const FIRST_PAUSE_MS = 5000
const LONGEST_PAUSE_MS = 30_000
/** Requests give up after a minute, so one that fails this long after the last try begins another outage. */
const CALM_MS = 120_000

/**
 * Has the page act as if it had come online a while after a request got no answer, ever more seldom: of a single lost
 * answer, or of a router without its line, the browser tells nothing.
 */
export function followOutages(): void {
  let pause = FIRST_PAUSE_MS
  let isWaiting = false
  let lastTry = 0
  bus.$on('SERVICE_UNREACHABLE', () => {
    if (isWaiting) return
    isWaiting = true
    if (performance.now() - lastTry > CALM_MS) pause = FIRST_PAUSE_MS
    setTimeout(() => {
      isWaiting = false
      lastTry = performance.now()
      pause = Math.min(2 * pause, LONGEST_PAUSE_MS)
      dispatchEvent(new Event('online'))
    }, pause)
  })
}
