import { createRequire } from 'node:module'
import type { HostToUi, InputHookEvent } from '@contract/host-messages'
import { windowsKeyCodes } from './key-codes'
import { log } from './logs'

type HookChannel = 'EVENT_KEY_DOWN' | 'EVENT_KEY_UP' | 'EVENT_MOUSE_DOWN' | 'EVENT_MOUSE_UP'
type Hook = typeof import('uiohook-napi')
type Listener = (channel: HookChannel, event: HostToUi[HookChannel]) => void

let hook: Hook | undefined
let isRunning = false

function loadHook(listener: Listener): Hook {
  const loaded = createRequire(import.meta.url)('uiohook-napi') as Hook
  const codes = windowsKeyCodes(loaded.UiohookKey)
  const forward = (channel: HookChannel) => (event: object & { keycode?: number }) =>
    listener(channel, { ...event, rawcode: codes.get(event.keycode ?? 0) } as InputHookEvent)
  loaded.uIOhook.on('keydown', forward('EVENT_KEY_DOWN'))
  loaded.uIOhook.on('keyup', forward('EVENT_KEY_UP'))
  loaded.uIOhook.on('mousedown', forward('EVENT_MOUSE_DOWN'))
  loaded.uIOhook.on('mouseup', forward('EVENT_MOUSE_UP'))
  return loaded
}

/** Starts the global key and mouse hook, whose events then reach the listener given first. */
export function startInputHook(listener: Listener): void {
  if (isRunning) return
  if (process.platform === 'linux' && !process.env.DISPLAY) {
    log.info('input hook stays off: no display')
    return
  }
  hook ??= loadHook(listener)
  hook.uIOhook.start()
  isRunning = true
}

export function stopInputHook(): void {
  if (!isRunning) return
  try {
    hook?.uIOhook.stop()
  } catch (error) {
    log.error('stop input hook fail', error)
  }
  isRunning = false
}
