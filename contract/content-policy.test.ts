import { expect, it } from 'vitest'
import { fileHeaders } from './content-policy'
import { defaultServiceSettings, settingsForService } from './service-settings'

const RELEASED = settingsForService('https://service.example')
const policyOf = (path: string, settings = RELEASED) => fileHeaders(path, settings)['content-security-policy']

it('a released client asks for pictures over https, whatever their records say', () => {
  expect(policyOf('/index.html')).toMatch(/; upgrade-insecure-requests/)
  // On a phone they show other makers' apps, which may have no encryption.
  expect(policyOf('/gadget/url_redirect.html')).not.toMatch(/upgrade-insecure-requests/)
  expect(policyOf('/index.html', defaultServiceSettings)).not.toMatch(/upgrade-insecure-requests/)
})

it.each(['/index.html', '/captcha-frame.html', '/gadget/lottery.html'])(
  'nothing of this computer is open to a released %s',
  (path) => expect(policyOf(path)).not.toMatch(/http:\/\/|ws:\/\/|localhost|127\.0/),
)
