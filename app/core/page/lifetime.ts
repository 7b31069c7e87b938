import { onScopeDispose } from 'vue'

const nothing = () => {}

/** Timers that end with the component that made them; once it has gone, none starts any more. */
export function useTimers() {
  const timeouts = new Set<ReturnType<typeof setTimeout>>()
  const intervals = new Set<ReturnType<typeof setInterval>>()
  let isOver = false
  onScopeDispose(() => {
    isOver = true
    timeouts.forEach(clearTimeout)
    intervals.forEach(clearInterval)
  })
  return {
    after(ms: number, action: () => void) {
      if (isOver) return nothing
      const id = setTimeout(() => {
        timeouts.delete(id)
        action()
      }, ms)
      timeouts.add(id)
      return () => {
        clearTimeout(id)
        timeouts.delete(id)
      }
    },
    every(ms: number, action: () => void) {
      if (isOver) return nothing
      const id = setInterval(action, ms)
      intervals.add(id)
      return () => {
        clearInterval(id)
        intervals.delete(id)
      }
    },
  }
}

type Events = WindowEventMap & Pick<DocumentEventMap, 'visibilitychange'>

/** Listens on the window, or on another target, for as long as the calling component lives. */
export function useListener<K extends keyof Events>(
  name: K,
  listener: (event: Events[K]) => void,
  options: AddEventListenerOptions & { target?: EventTarget } = {},
): void {
  const { target = window, ...rest } = options
  target.addEventListener(name, listener as EventListener, rest)
  onScopeDispose(() => target.removeEventListener(name, listener as EventListener, rest))
}

/** Tells whether the component has gone meanwhile, for what it would go on doing once an answer has come. */
export function useIsGone(): () => boolean {
  let isGone = false
  onScopeDispose(() => (isGone = true))
  return () => isGone
}
