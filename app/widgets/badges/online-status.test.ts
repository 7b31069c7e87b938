import { createApp, h, nextTick } from 'vue'
import { expect, test } from 'vitest'
import { ONLINE_DEVICE, ONLINE_STATUS } from '@/core/constants'
import ZuOnlineStatusIcon from './ZuOnlineStatusIcon.vue'

test('a mark that could not be had hides until the network is back', async () => {
  const place = document.createElement('div')
  const props = { status: ONLINE_STATUS.ONLINE, device: ONLINE_DEVICE.PC }
  const app = createApp({ render: () => h(ZuOnlineStatusIcon, props) })
  app.mount(place)
  place.querySelector('img')!.dispatchEvent(new Event('error'))
  await nextTick()
  expect(place.querySelector('img')).toBeNull()
  window.dispatchEvent(new Event('online'))
  await nextTick()
  expect(place.querySelector('img')).not.toBeNull()
  app.unmount()
})
