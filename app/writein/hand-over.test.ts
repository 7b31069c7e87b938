import { beforeEach, expect, it, vi } from 'vitest'
import { handOver } from './hand-over'

const CLIENT = 'app://.'

/** Opens the page at a fragment, within frames of these origins. */
function open(fragment: string, ...around: string[]) {
  vi.stubGlobal('location', {
    hash: `#${fragment}`,
    pathname: '/writein/tk.html',
    origin: 'https://www.kivo.example',
    ancestorOrigins: around,
  })
  handOver([CLIENT])
  return { ...localStorage }
}

const replaceState = vi.spyOn(history, 'replaceState').mockReturnValue()
beforeEach(() => {
  localStorage.clear()
  localStorage.setItem('token', 'old')
})

it.each([
  ['token=t&uid=42&clientType=5', { token: 't', uid: '42', CLIENT_TYPE: '5' }],
  ['CLIENT_TYPE=3&clientType=5', { token: 'old', CLIENT_TYPE: '3' }],
  ['token=&uid=42', { token: 'old', uid: '42' }],
  ['token=a=b&uid=1&uid=2', { token: 'a', uid: '2' }],
  ['token=a%2Bb&other=1', { token: 'a%2Bb' }],
  ['', { token: 'old' }],
])('takes over what "%s" carries, as it stands', (fragment, stored) => {
  expect(open(fragment, CLIENT)).toEqual(stored)
})

it.each([[[]], [['https://evil.example']], [['https://evil.example', CLIENT]]])(
  'leaves the session alone within %j, and clears the address all the same',
  (around) => {
    expect(open('token=theirs&uid=1', ...around)).toEqual({ token: 'old' })
    expect(replaceState).toHaveBeenLastCalledWith(null, '', '/writein/tk.html')
  },
)
