import koffi from 'koffi'
import type { InputHookEvent } from '@contract/host-messages'
import { log } from '../logs'

type HookChannel = 'EVENT_KEY_DOWN' | 'EVENT_KEY_UP' | 'EVENT_MOUSE_DOWN' | 'EVENT_MOUSE_UP'
type Listener = (channel: HookChannel, event: InputHookEvent) => void

/** People hold a key for longer than this, and hear no delay in it. */
const PAUSE_MS = 20
const LAST_KEY = 254
/** Shift, Control and Alt, whose left and right keys have codes of their own. */
const EITHER_SIDE = new Set([16, 17, 18])
/** The numbers of the mouse buttons, by their codes among the keys. */
const BUTTONS: Record<number, number> = { 1: 1, 2: 2, 4: 3, 5: 4, 6: 5 }
/** The code of the other main button, for those who have exchanged the two. */
const EXCHANGED: Record<number, number> = { 1: 2, 2: 1 }
const ARE_BUTTONS_EXCHANGED = 23

/**
 * Tells of every key and mouse button that goes down or up, whichever window has the focus, until the function that
 * this gives is called. It looks at the state of the keys: a hook would get each key and movement of the mouse before
 * the game does, and hold it up while this process is busy.
 */
export function watchKeys(library: string, listener: Listener): () => void {
  const system = koffi.load(library)
  const stateOf = system.func('int16_t __stdcall GetAsyncKeyState(int key)') as (key: number) => number
  const metric = system.func('int __stdcall GetSystemMetrics(int index)') as (index: number) => number
  const codes = Array.from({ length: LAST_KEY }, (_, index) => index + 1).filter(
    (code) => !EITHER_SIDE.has(code),
  )
  const isDown = (state: number) => state < 0
  const held = new Set(codes.filter((code) => isDown(stateOf(code))))

  function tell(code: number, direction: 'DOWN' | 'UP'): void {
    const button = BUTTONS[(metric(ARE_BUTTONS_EXCHANGED) && EXCHANGED[code]) || code]
    if (button) listener(`EVENT_MOUSE_${direction}`, { button })
    else listener(`EVENT_KEY_${direction}`, { rawcode: code })
  }

  function look(): void {
    for (const code of codes) {
      const state = stateOf(code)
      // The lowest bit tells of a key that has gone down and up again since the last look.
      if (state && !held.has(code)) {
        held.add(code)
        tell(code, 'DOWN')
      }
      if (!isDown(state) && held.delete(code)) tell(code, 'UP')
    }
  }
  const timer = setInterval(look, PAUSE_MS)
  return () => clearInterval(timer)
}

let stop: (() => void) | undefined

/** Starts to tell of the keys and mouse buttons of the whole system. */
export function startInputHook(listener: Listener): void {
  if (process.platform === 'win32') stop ??= watchKeys('user32.dll', listener)
  else log.info('input hook stays off: not Windows')
}

export function stopInputHook(): void {
  stop?.()
  stop = undefined
}
