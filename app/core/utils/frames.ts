/** A window that draws no frames lets the work wait for this long. */
const LONGEST_WAIT = 100
/** Work that takes longer, in milliseconds, would be felt as a pause; the rest waits for the frame after that. */
const LONGEST_TURN = 16
/** The fewest pieces of work in a turn: on a busy machine each turn costs the views more than the work in it. */
const LEAST = 50

function onNextFrame(action: () => void): void {
  const run = () => {
    cancelAnimationFrame(frame)
    clearTimeout(timer)
    action()
  }
  const frame = requestAnimationFrame(run)
  const timer = setTimeout(run, LONGEST_WAIT)
}

/** Waits for the next frame, or a moment where none is drawn. */
export const nextFrame = () => new Promise<void>(onNextFrame)

/**
 * Waits until no more work has come for a moment. In a hidden page timers are up to a minute late, and messages never.
 */
function whenQuiet(
  countWorks: () => number,
  action: () => void,
  end = performance.now() + LONGEST_WAIT,
): void {
  const count = countWorks()
  const { port1, port2 } = new MessageChannel()
  port1.onmessage = () => {
    port1.close()
    if (countWorks() > count && performance.now() < end) whenQuiet(countWorks, action, end)
    else action()
  }
  port2.postMessage(undefined)
}

/**
 * Gives a function that does a piece of work at once, but what more comes within the same frame only when that has
 * ended, all together: the views then change once for it, however much it is.
 */
export function gatherByFrame(): (work: () => void) => void {
  let waiting: (() => void)[] | undefined
  let count = 0

  const nextTurn = () => (document.hidden ? whenQuiet(() => count, takeTurn) : onNextFrame(takeTurn))

  function takeTurn() {
    const works = waiting!
    if (!works.length) return void (waiting = undefined)
    nextTurn()
    waiting = []
    const end = performance.now() + LONGEST_TURN
    let done = 0
    do works[done++]!()
    while (done < works.length && (done < LEAST || performance.now() < end))
    // Work that has come during this turn goes behind what the turn has left over.
    waiting = [...works.slice(done), ...waiting]
  }

  return (work) => {
    count++
    if (waiting) return void waiting.push(work)
    waiting = []
    nextTurn()
    work()
  }
}

/** Runs an action once the page has nothing else to do, or after `limit` milliseconds. Safari doesn't tell, and runs it soon. */
export function whenIdle(action: () => void, limit?: number): void {
  if ('requestIdleCallback' in window) requestIdleCallback(action, { timeout: limit })
  else setTimeout(action)
}
