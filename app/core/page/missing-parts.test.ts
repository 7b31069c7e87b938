import { expect, it, vi } from 'vitest'
import { watchParts } from './missing-parts'

it('offers the reload to whoever presses again as soon as an outage is over, and once', async () => {
  vi.useFakeTimers()
  const site = vi.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('offline'))
  const told: string[] = []
  watchParts({ failed: () => told.push('failed'), lost: () => told.push('lost') })
  const press = async () => {
    dispatchEvent(Object.assign(new Event('vite:preloadError'), { payload: new Error('gone') }))
    await vi.advanceTimersByTimeAsync(0)
  }
  await press()
  await press()
  expect(told).toEqual(['failed', 'failed'])
  site.mockResolvedValue(new Response())
  await press()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(told).toEqual(['failed', 'failed', 'lost'])

  // A site that leaves its answer open keeps nobody waiting.
  site.mockReturnValue(new Promise(() => {}))
  await press()
  await vi.advanceTimersByTimeAsync(1000)
  expect(told.slice(3)).toEqual(['failed'])
})
