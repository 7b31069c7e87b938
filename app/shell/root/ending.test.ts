import { effectScope } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { expect, test, vi } from 'vitest'
import type { HostBridge, HostListener } from '@contract/host-bridge'
import { broker } from '@/core/broker'
import { setRouter } from '@/core/page/navigation'
import { reportAndWait } from '@/core/report'
import { store } from '@/core/store'
import { useEnding } from './ending'

const hook = vi.hoisted(() => {
  const hook = { say: (() => {}) as HostListener, send: vi.fn() }
  const receive = (listener: HostListener) => void (hook.say = listener)
  window.kivoHost = { receive, send: hook.send } as unknown as HostBridge
  return hook
})
vi.mock('@/core/broker', () => ({ broker: { disconnectMqtt$: vi.fn() } }))
vi.mock('@/core/report', () => ({ reportAndWait: vi.fn(async () => {}) }))

const component = { render: () => null }
const paths = ['/', '/thirdLogin/back']
const router = createRouter({
  history: createMemoryHistory(),
  routes: paths.map((path) => ({ path, component })),
})
setRouter(router)

test.each([
  ['/', 1],
  ['/thirdLogin/back', 0],
])('a page at %s that ends says so, and ends %i sessions', async (path, times) => {
  vi.clearAllMocks()
  const dispatch = vi.spyOn(store, 'dispatch').mockResolvedValue(undefined as never)
  await router.push(path)
  const scope = effectScope()
  scope.run(useEnding)
  window.dispatchEvent(new Event('beforeunload'))
  scope.stop()
  expect(reportAndWait).toHaveBeenCalledExactlyOnceWith('app_close', { ut: expect.any(Number) })
  expect(dispatch).toHaveBeenCalledTimes(times)
  expect(broker.disconnectMqtt$).toHaveBeenCalledTimes(times)
})

test('the host may quit once the service and the collector have heard, and all of it happens once', async () => {
  vi.clearAllMocks()
  const ends: (() => void)[] = []
  const underWay = () => new Promise<never>((done) => ends.push(done as () => void))
  vi.spyOn(store, 'dispatch').mockImplementation(underWay)
  vi.mocked(reportAndWait).mockImplementationOnce(underWay)
  await router.push('/')
  const scope = effectScope()
  scope.run(useEnding)
  hook.say('EVENT_QUIT_APP', undefined)
  for (const end of ends) {
    await new Promise((done) => setTimeout(done))
    expect(hook.send).not.toHaveBeenCalled()
    end()
  }
  await vi.waitFor(() => expect(hook.send.mock.calls).toEqual([['EVENT_QUIT_APP', undefined]]))
  window.dispatchEvent(new Event('beforeunload'))
  expect(reportAndWait).toHaveBeenCalledOnce()
  scope.stop()
})
