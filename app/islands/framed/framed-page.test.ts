import { createApp, h } from 'vue'
import { expect, it, vi } from 'vitest'
import FramedPage from './FramedPage.vue'

vi.mock('@/core/utils/environment', async (original) => ({
  ...(await original<object>()),
  isDesktopClient: false,
}))

it.each([
  ['https://a.example/', 'allow-same-origin allow-popups allow-scripts', ''],
  // In a frame a page of the client's own site could reach the client.
  [`${location.origin}/web/`, undefined, '在浏览器打开'],
  ['javascript:alert(1)', undefined, '没有可以显示的网页'],
])('a browser shows %s in a frame with %s, or %s', (url, sandbox, text) => {
  const place = document.createElement('div')
  const app = createApp({ render: () => h(FramedPage, { url }) })
  app.mount(place)
  expect(place.querySelector('iframe')?.getAttribute('sandbox')).toBe(sandbox)
  expect(place.textContent).toContain(text)
  app.unmount()
})
