import { beforeEach, expect, test, vi } from 'vitest'
import { openers, registerOpeners } from '@/core/popups/openers'
import { thumbnailSize } from './kinds'
import { uploadOpeners } from './upload-popups'

const MIB = 1024 * 1024
// A popup's code comes when it is first opened; here it is there before, however busy the machine.
await Promise.all([import('./PopupUploadConfirm.vue'), import('./PopupMediaConfirm.vue')])
const LOADING = { timeout: 120_000 }
const toasts: string[] = []

const fileOf = (name: string, type: string, size = 5) =>
  Object.defineProperty(new File(['hello'], name, { type }), 'size', { value: size })
const box = () => document.querySelector('[role=dialog]')
const button = (text: string) =>
  [...document.querySelectorAll('button')].find((item) => item.textContent?.trim() === text)
const release = (key: string) =>
  document.body.dispatchEvent(new KeyboardEvent('keyup', { key, bubbles: true }))
const settled = () => new Promise((done) => setTimeout(done, 20))

function loadPicture(width: number, height: number) {
  const picture = box()!.querySelector('img')!
  Object.defineProperties(picture, { naturalWidth: { value: width }, naturalHeight: { value: height } })
  picture.dispatchEvent(new Event('load'))
}

beforeEach(() => {
  document.body.replaceChildren()
  toasts.length = 0
  registerOpeners({ ...uploadOpeners, toast: async ({ message }) => void toasts.push(message) })
})

test.each([
  ['a.png', 'image/png', 20 * MIB, '发送图片', []],
  ['a.png', 'image/png', 20 * MIB + 1, undefined, ['上传图片大小不能超过 20M!']],
  ['a.mp4', 'video/mp4', 100 * MIB, '发送视频', []],
  ['a.mp4', 'video/mp4', 100 * MIB + 1, undefined, ['上传视频大小不能超过 100M!']],
  ['a.mov', 'video/quicktime', 5, '发送a.mov', []],
  ['a.zip', 'application/zip', 120 * MIB, undefined, ['上传a.zip大小不能超过 100M!']],
])('%s of type %s with %i bytes', async (name, type, size, title, said) => {
  const closed = vi.fn()
  void openers.uploadFileConfirm({ file: fileOf(name, type, size) }).then(closed)
  await vi.waitFor(() => expect(box() || toasts.length).toBeTruthy(), LOADING)
  await settled()
  expect(box()?.getAttribute('aria-label')).toBe(title)
  expect(toasts).toEqual(said)
  button('取消')?.click()
  expect(box()).toBeNull()
  expect(closed).not.toHaveBeenCalled()
})

test('nothing is confirmed before the preview is there; Enter confirms then', async () => {
  const answer = openers.uploadFileConfirm({ file: fileOf('a.png', 'image/png') })
  await vi.waitFor(() => expect(box()).toBeTruthy(), LOADING)
  await expect(openers.uploadFileConfirm({ file: fileOf('b.png', 'image/png') })).rejects.toThrow('open')
  button('上传')!.click()
  release('Enter')
  expect(box()).toBeTruthy()

  loadPicture(400, 200)
  button('默认隐藏')!.click()
  release('Enter')
  expect(await answer).toEqual({
    size: { width: 400, height: 200 },
    isDefaultHide: true,
    fileType: 1,
    path: expect.stringContaining('blob:'),
  })
})

test('a picture that the page cannot show goes as a file; where only media may go, nothing else does', async () => {
  const answer = openers.uploadFileConfirm({ file: fileOf('a.psd', 'image/x-psd'), hideModel: false })
  await vi.waitFor(() => expect(box()).toBeTruthy(), LOADING)
  expect(button('默认隐藏')).toBeUndefined()
  box()!.querySelector('img')!.dispatchEvent(new Event('error'))
  await settled()
  expect(box()!.getAttribute('aria-label')).toBe('发送a.psd')
  button('上传')!.click()
  expect(await answer).toEqual({
    size: { width: 0, height: 0 },
    isDefaultHide: false,
    fileType: 5,
    path: '',
  })

  void openers.uploadFileConfirm({ file: fileOf('a.zip', 'application/zip'), isMedia: true })
  await vi.waitFor(() => expect(box()?.getAttribute('aria-label')).toBe('发送文件'))
  release('Enter')
  expect([button('上传'), button('取消')]).toEqual([undefined, expect.anything()])
  button('取消')!.click()
})

test('a picture that is a data URL already is answered with its size', async () => {
  const answer = openers.uploadMediaConfirm({ path: 'data:image/png;base64,AA==' })
  await vi.waitFor(() => expect(box()?.getAttribute('aria-label')).toBe('发送图片'), LOADING)
  loadPicture(200, 400)
  release('Enter')
  expect(await answer).toEqual({ width: 200, height: 400 })
})

test.each([
  [400, 200, 100, 50],
  [200, 400, 50, 100],
  [300, 299, 100, 99],
  [7, 7, 100, 100],
])('a picture of %i by %i is previewed %i by %i', (width, height, ...shown) => {
  expect(Object.values(thumbnailSize({ width, height }))).toEqual(shown)
})
