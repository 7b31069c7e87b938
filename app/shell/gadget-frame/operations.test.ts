import { expect, it, vi } from 'vitest'
import { createHost } from './operations'

it('goes where an app link leads, however long a useless one is', async () => {
  const openPost = vi.fn<(id: string) => void>()
  const host = createHost({ address: () => '', close() {}, openUserCard() {}, openPost })
  const open = async (scheme: string) =>
    (await host({ event: 'kivo.executeScheme', params: JSON.stringify({ scheme }) })).status
  expect(await open('kivolive://articleDetail/?id=299967888780197888')).toBe(0)
  expect(openPost).toHaveBeenCalledWith('299967888780197888')
  const start = performance.now()
  expect(await open(`kivolive://${'a'.repeat(300_000)}`)).not.toBe(0)
  // It took the square of its length: more than half a minute.
  expect(performance.now() - start).toBeLessThan(5000)
})
