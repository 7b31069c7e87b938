import type { ObjectDirective } from 'vue'

type Handler = (event: MouseEvent) => void

const listeners = new WeakMap<Element, Handler>()

function unbind(element: Element) {
  const listener = listeners.get(element)
  if (listener) document.removeEventListener('click', listener)
  listeners.delete(element)
}

/** Calls back on every click outside the element. */
export const vClickoutside: ObjectDirective<HTMLElement, Handler | undefined> = {
  mounted(element, binding) {
    if (typeof binding.value !== 'function') return
    const mountTime = performance.now()
    const listener: Handler = (event) => {
      // The click that brought the element up is still on its way, and one inside may have replaced its own target.
      if (event.timeStamp > mountTime && !event.composedPath().includes(element)) binding.value?.(event)
    }
    listeners.set(element, listener)
    document.addEventListener('click', listener)
  },
  beforeUnmount: unbind,
}
