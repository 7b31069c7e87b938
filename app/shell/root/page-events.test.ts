import { effectScope } from 'vue'
import { expect, it, vi } from 'vitest'
import { bus } from '@/core/bus'
import { usePageEvents } from './page-events'

effectScope().run(usePageEvents)

type Step = [type: string, init?: KeyboardEventInit]
const press: Step = ['keydown']
const release: Step = ['keyup']

it.each<[string, Step[], times: number]>([
  ['is pressed and released here', [press, release], 1],
  ['is held', [press, ['keydown', { repeat: true }], release], 1],
  ['has closed a window of the system', [release], 0],
  ['has gone up in another window before', [press, ['blur'], release], 0],
  ['ends what an input method composes', [['keydown', { isComposing: true }], release], 0],
])('an Esc that %s', (_, steps, times) => {
  const hear = vi.fn()
  bus.$on('KEY_UP_ESC', hear)
  for (const [type, init] of steps) window.dispatchEvent(new KeyboardEvent(type, { key: 'Escape', ...init }))
  bus.$off('KEY_UP_ESC', hear)
  expect(hear).toHaveBeenCalledTimes(times)
})
