import { expect, it } from 'vitest'
import { settings } from '@/core/constants'
import { signedAddress, webAddress } from './outside-address'

it.each([
  ['https://a.example/?x=1?y=2', 'https://a.example/?x=1&y=2'],
  ['https://a.example/', 'https://a.example/'],
  ['javascript:alert(1)', ''],
  ['https://', ''],
  [undefined, ''],
])('leads to %s as %s', (url, address) => expect(webAddress(url)).toBe(address))

it('tells an outside app who uses it, and nothing can pass for more', () => {
  const identity = { avatar: 'P', kivoId: '123', nick: 'x&kivoId=1 50%' }
  const given = new URL(signedAddress('https%3A%2F%2Fapps.partner.example%2Fa%3Fb%3D1', identity))
  const { sig, ...fields } = Object.fromEntries(given.searchParams)
  expect(fields).toEqual({ b: '1', ...identity })
  expect(given.searchParams.getAll('kivoId')).toEqual(['123'])
  expect(atob(sig!)).toHaveLength(16)

  const other = new URL(signedAddress('https://unknown.example/', identity)).searchParams.get('sig')
  expect(other).not.toBe(sig)
  expect(settings.outsideAppKeys).not.toHaveProperty('unknown.example')
})
