import { createApp, nextTick } from 'vue'
import { expect, it, vi } from 'vitest'
import { host } from '@/core/host'
import PopupImageViewer from './PopupImageViewer.vue'

const STORED = 'https://img.kivo.example/photo.jpg'
const SMALLER = `${STORED}?x-oss-process=image/resize,m_lfit,h_8000,w_8000/format,webp`

it.each([
  ['of the service, which the storage makes smaller once', STORED, [SMALLER]],
  ['of another host', 'https://pictures.example/photo.jpg', []],
])('looks for another form of a refused picture %s', async (_, url, others) => {
  const root = document.createElement('div')
  const viewer = createApp(PopupImageViewer, { url }).directive('contextmenu', {}).directive('tips', {})
  viewer.mount(root)
  const send = vi.spyOn(host, 'send')
  const picture = root.querySelector('img')!
  for (const address of [url, ...others]) {
    expect(picture.getAttribute('src')).toBe(address)
    expect(root.textContent).not.toContain('图片加载失败')
    picture.dispatchEvent(new Event('error'))
    await nextTick()
  }
  expect(root.textContent).toContain('图片加载失败')
  root.querySelector<HTMLElement>('[aria-label=保存]')!.click()
  expect(send).toHaveBeenCalledWith('EVENT_SAVE_FILE', expect.objectContaining({ url }))
  viewer.unmount()
})
