import { expect, it } from 'vitest'
import { defaultServiceSettings } from '../../contract/service-settings'
import { siteRules } from './site-rules'

const rules = siteRules(defaultServiceSettings)
const FOR_EVER = 'max-age=31536000, immutable'

it.each([
  ['/web/', 'no-cache', /frame-ancestors 'none'/],
  ['/channel/1001/0', 'no-cache', /frame-ancestors 'none'/],
  ['/gadget/lottery.html', 'no-cache', /frame-ancestors 'self'/],
  ['/web/assets/start-CcJIh75p.js', FOR_EVER],
  ['/page-assets/start-BzVI_o-V.css', FOR_EVER],
  ['/assets/island-YPCAXKAF.webp', FOR_EVER],
  ['/web/favicon.ico', undefined],
  ['/', 'no-cache', /^base-uri 'none'; object-src 'none'$/],
  ['/agreement/user.html', 'no-cache', /^base-uri 'none'; object-src 'none'$/],
  ['/writein/tk.html', 'no-cache', /^base-uri 'none'; object-src 'none'$/],
])('a browser keeps %s as %s says', (path, cache, policy = /./) => {
  const { headers } = rules.find((rule) => new RegExp(rule.path).test(path))!
  expect(headers).toMatchObject({ 'x-content-type-options': 'nosniff' })
  expect(headers['cache-control']).toBe(cache)
  expect(headers['content-security-policy']).toMatch(policy)
})
