import { useTimers } from '@/core/page/lifetime'

/** Of a burst of clicks only the last one counts: the action runs once no more have come for a while. */
export function useLastClick(ms: number, action: () => void): () => void {
  const { after } = useTimers()
  let cancel = () => {}
  return () => {
    cancel()
    cancel = after(ms, action)
  }
}

/** The first click counts, those that follow too soon don't. */
export function useFirstClick(ms: number, action: () => void): () => void {
  let last = -Infinity
  return () => {
    const now = performance.now()
    if (now - last < ms) return
    last = now
    action()
  }
}
