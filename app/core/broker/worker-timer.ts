// Browsers slow the timers of hidden pages down, but not those of workers. The worker only counts time: one that went by
// the clock would take a clock that is put right for time that has passed.
const WORKER = `
  const timers = {}
  onmessage = ({ data: [id, ms] }) => {
    clearInterval(timers[id])
    delete timers[id]
    if (ms) timers[id] = setInterval(postMessage, ms, id)
  }
`
let worker: Worker | undefined
let lastId = 0
const actions = new Map<number, () => void>()

/** Intervals for the pings to the broker, which keep their pace in a hidden window as well. */
export const workerTimer = {
  set(action: () => void, ms: number): number {
    if (!worker) {
      worker = new Worker(URL.createObjectURL(new Blob([WORKER])))
      worker.onmessage = ({ data }: MessageEvent<number>) => actions.get(data)?.()
    }
    actions.set(++lastId, action)
    worker.postMessage([lastId, ms])
    return lastId
  },
  clear(id: number): void {
    actions.delete(id)
    worker?.postMessage([id])
  },
}
