import { beforeEach, expect, it, vi } from 'vitest'
import { countVisits, loadTracker, type TrackedWindow } from './tracking'

const page = window as TrackedWindow
/** The scripts that would load, each before the first one of the page. */
const inserted: HTMLScriptElement[] = []
vi.spyOn(HTMLScriptElement.prototype, 'before').mockImplementation(function (this: Element, script) {
  expect(this).toBe(document.querySelector('script'))
  inserted.push(script as HTMLScriptElement)
})

beforeEach(() => {
  document.head.innerHTML = '<script></script><script></script>'
  localStorage.clear()
})

it('counts a visit under the key of the page, and keeps what is queued already', () => {
  page._hmt = ['queued']
  countVisits('https://count.example/c.js?', 'site-1')
  expect([inserted.at(-1)!.src, page._hmt]).toEqual(['https://count.example/c.js?site-1', ['queued']])
})

it('knows a browser again by what it stored, and a visitor only when signed in', () => {
  const calls: unknown[][] = []
  page.ga = (...call) => {
    calls.push(call)
    if (typeof call[0] === 'function') call[0]({ get: () => 'client-7' })
  }
  const visit = () => {
    calls.length = 0
    loadTracker('https://tag.example/?id=', 'P-1')
    inserted.at(-1)!.onload!(new Event('load'))
    return calls.filter(([name]) => typeof name === 'string')
  }
  const started = (clientId?: string) => ['create', 'P-1', { storage: 'none', clientId }]
  const rest = (uid: string) => [
    ['set', 'checkProtocolTask', null],
    ['set', 'userId', uid],
  ]
  expect(visit()).toEqual([started(), ...rest('')])
  localStorage.setItem('uid', '42')
  expect(visit()).toEqual([started('client-7'), ...rest('42')])
  expect(page.dataLayer!.map((command) => [...(command as Iterable<unknown>)][0])).toEqual([
    'js',
    'config',
    'js',
    'config',
  ])
})
