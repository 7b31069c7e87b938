import { expect, test, vi } from 'vitest'
import { defaultServiceSettings } from '@contract/service-settings'

test('whoever binds QQ is awaited on the web site, to which the bare domain leads on', async () => {
  const serviceSettings = { ...defaultServiceSettings, signInReturnHost: '' }
  vi.stubGlobal('kivoHost', { receive() {}, serviceSettings })
  const { url, redirectUri } = (await import('./pages')).OUTSIDE_PAGES.qqBinding
  expect(new URL(url).searchParams.get('redirect_uri')).toBe('https://kivo.example/thirdLogin/qqBind')
  expect(redirectUri).toBe('https://www.kivo.example/thirdLogin/qqBind')
})
