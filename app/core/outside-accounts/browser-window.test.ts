import { afterEach, expect, test, vi } from 'vitest'
import { askOutside, openerFor } from './browser-window'

const opened = { close: vi.fn() } as unknown as Window
const open = vi.fn((_url: string) => opened)
vi.stubGlobal('open', open)
afterEach(() => vi.stubGlobal('opener', null))

const ask = () => {
  const answer = askOutside({ url: 'https://outside.example/#/?client_id=a&state=1', replyEventName: '' })
  return { answer, state: new URLSearchParams(open.mock.lastCall![0].split('?')[1]).get('state')! }
}

test('an answer counts once, in a window that this site has opened for it', () => {
  const { state } = ask()
  expect(state).toMatch(/^1-[\w-]{36}$/)
  expect(openerFor({ state })).toBeUndefined()
  const stranger = {
    get sessionStorage(): Storage {
      throw new DOMException('Blocked a frame', 'SecurityError')
    },
  }
  vi.stubGlobal('opener', stranger)
  expect(openerFor({ state })).toBeUndefined()

  vi.stubGlobal('opener', { sessionStorage })
  for (const guessed of ['1', '1-', '1-undefined', `${state}0`]) {
    expect(openerFor({ state: guessed })).toBeUndefined()
  }
  expect(openerFor({ state })).toBe(window.opener)
  expect(openerFor({ state })).toBeUndefined()
})

test('only that window tells how it went', async () => {
  const { answer } = ask()
  const { origin } = location
  const say = (type: string, from: object) =>
    window.dispatchEvent(new MessageEvent('message', { data: { type, value: {} }, ...from }))
  say('of another window', { origin, source: window })
  say('of another site', { origin: 'https://outside.example', source: opened })
  say('BILI_LOGIN_SUCCESS', { origin, source: opened })
  expect((await answer).type).toBe('BILI_LOGIN_SUCCESS')
  expect(opened.close).toHaveBeenCalledOnce()
})
