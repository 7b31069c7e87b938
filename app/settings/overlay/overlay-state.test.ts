import { effectScope, type EffectScope } from 'vue'
import type { HostBridge, HostListener } from '@contract/host-bridge'
import { OVERLAY_ACTION } from '@contract/host-codes'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useOverlay } from './overlay-state'

const host = vi.hoisted(() => {
  const host: { say?: HostListener; asked: unknown[] } = { asked: [] }
  const receive = (listener: HostListener) => (host.say = listener)
  const send = (_: string, { action }: { action: number }) => void host.asked.push(action)
  window.kivoHost = { receive, send } as unknown as HostBridge
  return host
})
const { check, start } = OVERLAY_ACTION
const answer = (state: object) =>
  host.say!('EVENT_GAME_OVERLAY', { action: check, value: JSON.stringify(state) })

let scope: EffectScope
let overlay: ReturnType<typeof useOverlay>
beforeEach(() => {
  vi.useFakeTimers()
  host.asked.length = 0
  scope = effectScope()
  overlay = scope.run(useOverlay)!
})
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

it('runs when the host says so, and not when it says something else', () => {
  expect(overlay.isRunning.value).toBe(false)
  answer({ shortcutKey: 'Shift+F1', shortcutKeyEnabled: true })
  expect([overlay.isRunning.value, overlay.state.shortcutKey]).toEqual([true, 'Shift+F1'])
  answer({ appStatus: 1 })
  expect(overlay.isRunning.value).toBe(false)
})

it('shows a start at once, and takes it back when no answer comes', () => {
  overlay.handleSwitchOverlay(true)
  expect(overlay.isRunning.value).toBe(true)
  vi.advanceTimersByTime(500)
  expect(host.asked).toEqual([check, start, check])
  vi.advanceTimersByTime(999)
  expect(overlay.isRunning.value).toBe(true)
  vi.advanceTimersByTime(1)
  expect(overlay.isRunning.value).toBe(false)
})
