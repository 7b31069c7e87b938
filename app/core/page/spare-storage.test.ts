import { afterEach, expect, it, vi } from 'vitest'
import { spareStorage } from './spare-storage'

const given = Object.getOwnPropertyDescriptor(window, 'localStorage')
afterEach(() => {
  vi.restoreAllMocks()
  if (given) Object.defineProperty(window, 'localStorage', given)
  localStorage.clear()
})

it('leaves a storage alone that keeps what it is given', () => {
  const { localStorage } = window
  spareStorage('localStorage')
  expect(window.localStorage).toBe(localStorage)
  expect(localStorage).toHaveLength(0)
})

it('keeps values for as long as the page where the browser forbids storage', () => {
  const get = () => {
    throw new DOMException('Access is denied for this document.', 'SecurityError')
  }
  Object.defineProperty(window, 'localStorage', { configurable: true, get })
  spareStorage('localStorage')
  expect(localStorage.getItem('token')).toBeNull()
  localStorage.setItem('token', 'mine')
  expect(localStorage.getItem('token')).toBe('mine')
  localStorage.removeItem('token')
  expect(localStorage.getItem('token')).toBeNull()
})

it('goes on with what a full storage holds, and a session that ends there has ended', () => {
  const full = window.localStorage
  full.setItem('token', 'old')
  vi.spyOn(Object.getPrototypeOf(full) as Storage, 'setItem').mockImplementation(() => {
    throw new DOMException('exceeded the quota', 'QuotaExceededError')
  })
  spareStorage('localStorage')
  expect(localStorage.getItem('token')).toBe('old')
  localStorage.setItem('token', 'new')
  expect(localStorage.getItem('token')).toBe('new')
  localStorage.removeItem('token')
  expect(localStorage.getItem('token')).toBeNull()
  expect(full.getItem('token')).toBeNull()
})
