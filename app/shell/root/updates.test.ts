import type { UpdateManifest, UpdateRequest } from '@contract/updates'
import type { HostBridge } from '@contract/host-bridge'
import { beforeEach, expect, it, vi } from 'vitest'
import { store } from '@/core/store'
import { createUpdates, noteFailedVersion } from './updates'

const sent = vi.hoisted(() => {
  const requests: unknown[] = []
  window.kivoHost = {
    receive() {},
    send: (_channel: string, request: unknown) => void requests.push(request),
    platform: 'win32',
    appVersion: '0.14.2',
  } as unknown as HostBridge
  return requests as UpdateRequest[]
})
vi.mock('@/core/api', async (original) => ({
  ...(await original<object>()),
  checkIdentityRole: vi.fn(async () => ({ hasRole: true, isMember: true })),
}))
vi.spyOn(console, 'log').mockImplementation(() => {})

const offer = (manifest: UpdateManifest) =>
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify(manifest)))

beforeEach(() => {
  sent.length = 0
  localStorage.clear()
})

const newer = { version: '0.15.0', minVersion: '0.14.0', minHotUpgradeVersion: '0.14.0' }

it.each<[string, UpdateManifest, Partial<UpdateRequest> | undefined]>([
  ['incrementally', newer, { isUpgradeToTestVersion: false }],
  ['as a whole', { ...newer, minHotUpgradeVersion: '0.14.5' }, { isAllUpgrade: true }],
  ['not to its own version', { ...newer, version: '0.14.2', devVersion: 3 }, undefined],
  ['not to a version of another form', { ...newer, version: '1.2' }, undefined],
])('at its start the client renews itself %s', async (_, manifest, request) => {
  offer(manifest)
  await createUpdates().checkVersion(true)
  expect(sent).toEqual(request ? [{ ...manifest, ...request }] : [])
})

it('while it runs it asks first, and looks no further until it has an answer', async () => {
  offer(newer)
  const updates = createUpdates()
  await updates.checkVersion()
  offer({ ...newer, version: '0.16.0' })
  await updates.checkVersion()
  expect([sent, updates.waiting?.version]).toEqual([[], '0.15.0'])
})

it('a version that failed and is needed has to be installed by hand', async () => {
  noteFailedVersion('0.15.0')
  offer({ ...newer, minVersion: '0.15.0' })
  const updates = createUpdates()
  await updates.checkVersion(true)
  const url = expect.stringMatching(/\/Kivo_Setup_v0\.15\.0\.exe$/)
  expect([sent, updates.manual]).toEqual([[], { latestVersion: '0.15.0', url }])
  await updates.checkVersion()
  expect(updates.manual).toBeUndefined()
})

it('a tester gets each test version once', async () => {
  store.commit('UPDATE_USER_INIT_DATA', { canUpgradeTestVersion: true })
  localStorage.setItem('uid', '7')
  offer({ ...newer, version: '0.14.2', devVersion: 3 })
  for (let start = 0; start < 2; start++) await createUpdates().checkVersion(true)
  expect(sent).toEqual([expect.objectContaining({ devVersion: 3, isUpgradeToTestVersion: true })])
  expect(localStorage.getItem('latestFailDevUpgradeVersion')).toBe('0.14.2.3')
})
