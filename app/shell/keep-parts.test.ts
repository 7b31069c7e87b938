import { expect, it, vi } from 'vitest'
import { keepParts } from './keep-parts'

it('goes on after an outage with the part at which it stopped, and past one that the site withholds', async () => {
  vi.useFakeTimers()
  const parts = ['a.js', 'withheld.js', 'b.js', 'c.js']
  const kept: string[] = []
  let isOffline = false
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, { method } = {}) => {
    if (isOffline) throw new TypeError('offline')
    if (method === 'HEAD') return new Response()
    const name = String(address).split('/').at(-1)!
    if (name === 'parts.json') return Response.json(parts)
    if (name === 'withheld.js') throw new TypeError('withheld')
    kept.push(name)
    isOffline = name === 'b.js'
    return new Response(name)
  })
  void keepParts()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(kept).toEqual(['a.js', 'b.js'])
  isOffline = false
  await vi.advanceTimersByTimeAsync(5000)
  expect(kept).toEqual(['a.js', 'b.js', 'c.js'])
})
