import { createApp, h } from 'vue'
import { expect, test, vi } from 'vitest'
import { parseLink } from '@/core/api/links'
import ZuLinkControls from './ZuLinkControls.vue'

vi.mock('@/core/api/links')

const link = {
  linkUrl: 'https://video.example/v/1',
  linkJson: '{"title":"a","videoUrl":"https://old.example/v.mp4"}',
}

function mount(props: object) {
  const root = document.createElement('div')
  createApp({ render: () => h(ZuLinkControls, { ...link, ...props }) }).mount(root)
  return { play: () => root.querySelector('button')?.click(), video: () => root.querySelector('video')?.src }
}

test('a fresh video plays at once', async () => {
  const { play, video } = mount({ isFresh: true })
  play()
  await vi.waitFor(() => expect(video()).toBe('https://old.example/v.mp4'))
  expect(parseLink).not.toHaveBeenCalled()
})

test('for an older one a new address is asked, once, and again after a failure', async () => {
  const ask = vi.mocked(parseLink)
  const { play, video } = mount({})
  ask.mockRejectedValueOnce(new Error('offline'))
  play()
  play()
  expect(ask).toHaveBeenCalledTimes(1)
  await new Promise((resolve) => setTimeout(resolve))
  expect(video()).toBeUndefined()

  ask.mockResolvedValueOnce({ videoUrl: 'https://new.example/v.mp4' })
  play()
  await vi.waitFor(() => expect(video()).toBe('https://new.example/v.mp4'))
  expect(ask).toHaveBeenLastCalledWith({ url: link.linkUrl })
})
