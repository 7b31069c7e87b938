import type { IpcMainEvent } from 'electron'
import { beforeEach, expect, it, vi } from 'vitest'

type Listener = (event: unknown, payload?: unknown) => void
const listeners = vi.hoisted(() => new Map<string, Listener>())
vi.mock('electron', () => ({
  app: { isPackaged: true },
  ipcMain: { on: (channel: string, listener: Listener) => listeners.set(channel, listener) },
}))

const { hostState } = await import('./host-state')
const { handle } = await import('./messages')

const page = { send: vi.fn<(...values: unknown[]) => void>(), isDestroyed: () => false }
const topFrame = { url: 'app://./index.html#/channel/1/2', parent: null }
const own = { sender: page, senderFrame: topFrame } as unknown as IpcMainEvent
beforeEach(() => void (hostState.window = { webContents: page } as unknown as typeof hostState.window))

it.each([
  ['the top page of the main window', {}, true],
  ['a frame in it', { senderFrame: { ...topFrame, parent: topFrame } }, false],
  ['a foreign page in its place', { senderFrame: { url: 'https://evil.example/', parent: null } }, false],
  ['a page of another part of the scheme', { senderFrame: { url: 'app://other/', parent: null } }, false],
  ['a frame that has gone', { senderFrame: null }, false],
  ['another window', { sender: { ...page } }, false],
])('hears %s: %s', (_sender, difference, isHeard) => {
  const handler = vi.fn<(folder: unknown) => void>()
  handle('EVENT_UPDATE_USER_INIT_DATA', handler)
  const payload = { key: 'openOverlay', value: true }
  listeners.get('EVENT_UPDATE_USER_INIT_DATA')!({ ...own, ...difference }, payload)
  expect(handler.mock.calls.map(([value]) => value)).toEqual(isHeard ? [payload] : [])
})

it('answers the page that asked, even when another has followed it', () => {
  let answer = () => {}
  handle('THIRD_EVENT', (_request, reply) => {
    answer = () =>
      reply('THIRD_EVENT_CALLBACK', { url: 'https://kivo.example', eventName: 'BILI_LOGIN_REPLY' })
  })
  listeners.get('THIRD_EVENT')!(own)
  const next = { send: vi.fn<() => void>() }
  hostState.window = { webContents: next } as unknown as typeof hostState.window
  answer()
  expect([page.send.mock.calls.length, next.send.mock.calls.length]).toEqual([1, 0])
})

it('survives a handler that fails', async () => {
  handle('EVENT_QUIT_APP', () => {
    throw new Error('broken')
  })
  await expect(listeners.get('EVENT_QUIT_APP')!(own)).resolves.toBeUndefined()
})
