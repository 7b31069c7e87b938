import { effectScope, onScopeDispose, ref, type EffectScope } from 'vue'
import { useListener } from '@/core/page/lifetime'
import { useEscape } from '@/core/popups/popup'

interface Hearers {
  press: (event: KeyboardEvent) => void
  /** Hears every mouse button but the first, with which the user ends the capture. */
  click?: (event: MouseEvent) => void
  /** The user has given up with Esc. */
  cancel: () => void
}

/** Keeps the window's key presses to the caller from `start` to `stop`. */
export function useCapture({ press, click, cancel }: Hearers) {
  const isCapturing = ref(false)
  let listening: EffectScope | undefined

  function stop() {
    listening?.stop()
    isCapturing.value = false
  }
  onScopeDispose(stop)

  function start() {
    isCapturing.value = true
    listening = effectScope(true)
    listening.run(() => {
      useListener(
        'keydown',
        (event) => {
          event.preventDefault()
          event.stopPropagation()
          if (event.key !== 'Escape') press(event)
        },
        { capture: true },
      )
      useListener(
        'mousedown',
        (event) => {
          if (event.button === 0 || !click) return
          event.preventDefault()
          click(event)
        },
        { capture: true },
      )
      useEscape(() => {
        stop()
        cancel()
      })
    })
  }
  return { isCapturing, start, stop }
}
