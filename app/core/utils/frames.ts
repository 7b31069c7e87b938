/** A window that nobody sees draws no frames; there the work waits for this long. */
const LONGEST_WAIT = 100
/** Work that takes longer, in milliseconds, would be felt as a pause; the rest waits for the frame after that. */
const LONGEST_TURN = 16
/** So much is done in any case: on a busy machine each turn costs the views more than the work in it. */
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

/**
 * Gives a function that does a piece of work at once, but what more comes within the same frame only when that has
 * ended, all together: the views then change once for it, however much it is.
 */
export function gatherByFrame(): (work: () => void) => void {
  let waiting: (() => void)[] | undefined

  function takeTurn() {
    const works = waiting!
    if (!works.length) return void (waiting = undefined)
    onNextFrame(takeTurn)
    waiting = []
    const end = performance.now() + LONGEST_TURN
    let done = 0
    do works[done++]!()
    while (done < works.length && (done < LEAST || performance.now() < end))
    // What a piece of work has brought itself comes behind what came before.
    waiting = [...works.slice(done), ...waiting]
  }

  return (work) => {
    if (waiting) return void waiting.push(work)
    waiting = []
    onNextFrame(takeTurn)
    work()
  }
}
