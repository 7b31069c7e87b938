import { EventEmitter } from 'node:events'
import { expect, it, vi } from 'vitest'

const app = Object.assign(new EventEmitter(), { isPackaged: true })
vi.mock('electron', () => ({ app, ipcMain: new EventEmitter() }))

const { hostState } = await import('../host-state')
const { answerPermissionRequests } = await import('./permissions')

type Answerer = (
  contents: unknown,
  permission: string,
  answer: (allowed: boolean) => void,
  asker: object,
) => void

type Checker = (contents: unknown, permission: string, origin: string, asker: object) => boolean

const gadget = { requestingUrl: 'app://./gadget/mall.html', isMainFrame: false }
const film = { requestingUrl: 'https://films.example/5', isMainFrame: false }

it.each([
  ['the client asks for the microphone', {}, true],
  ['the client asks for the place', { permission: 'geolocation' }, false],
  ['a frame in it', { isMainFrame: false }, false],
  ['another page of its site', { requestingUrl: 'app://./gadget/mall.html' }, false],
  ['a gadget page copies', { ...gadget, permission: 'clipboard-sanitized-write' }, true],
  ['a gadget page reads what was copied', { ...gadget, permission: 'clipboard-read' }, false],
  ['a framed page copies', { ...film, permission: 'clipboard-sanitized-write' }, false],
  ['a framed film fills the screen', { ...film, permission: 'fullscreen' }, true],
  ['a sign-in page', { contents: {}, requestingUrl: 'https://sign-in.example/' }, false],
])('%s: %s', (_asker, difference, allowed) => {
  let answerRequest: Answerer | undefined
  answerPermissionRequests()
  app.emit('session-created', {
    setPermissionRequestHandler: (handler: Answerer) => (answerRequest = handler),
    setPermissionCheckHandler: () => {},
  })
  const page = {}
  hostState.window = { webContents: page } as typeof hostState.window
  const { contents, permission, ...asker } = {
    contents: page,
    permission: 'media',
    requestingUrl: 'app://./index.html#/channel/1/2',
    isMainFrame: true,
    ...difference,
  }
  const answer = vi.fn<(allowed: boolean) => void>()
  answerRequest!(contents, permission, answer, asker)
  expect(answer).toHaveBeenCalledWith(allowed)
})

it('the system shows notices of the client alone, which no page asks for', () => {
  let check: Checker | undefined
  answerPermissionRequests()
  app.emit('session-created', {
    setPermissionRequestHandler: () => {},
    setPermissionCheckHandler: (handler: Checker) => (check = handler),
  })
  const mayNotify = (origin: string) => check!(null, 'notifications', origin, { isMainFrame: false })
  expect(['app://./', 'https://films.example/'].map(mayNotify)).toEqual([true, false])
})
