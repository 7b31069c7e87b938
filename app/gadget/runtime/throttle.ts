/** Calls `action` at once, and then at most once in each pause: with what came last while it ran. */
export function throttle<A extends unknown[]>(pause: number, action: (...args: A) => unknown) {
  let waiting: A | undefined
  let isPausing = false

  function goOn() {
    isPausing = false
    const next = waiting
    waiting = undefined
    if (next) call(...next)
  }
  function call(...args: A): void {
    if (isPausing) {
      waiting = args
      return
    }
    isPausing = true
    setTimeout(goOn, pause)
    action(...args)
  }
  return call
}
