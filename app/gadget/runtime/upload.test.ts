import { settingsForService } from '@contract/service-settings'
import { afterAll, beforeEach, expect, test, vi } from 'vitest'
import { startService } from '../../../dev/service'

const service = await startService({ port: 0 })
afterAll(() => service.close())
vi.stubGlobal('kivoHost', { receive() {}, serviceSettings: settingsForService(service.origin) })
const { Cancelled, ossUpload, uploadImg } = await import('./upload')
const { kivo } = await import('./bridge')

const [account] = (await (await fetch(`${service.origin}/dev/accounts`)).json()) as {
  uid: number
  token: string
}[]
const send = vi.spyOn(XMLHttpRequest.prototype, 'send')
const order = (fault: object) =>
  fetch(`${service.origin}/dev/fault`, { method: 'POST', body: JSON.stringify(fault) })
const toasts = () => [...document.querySelectorAll('.message-toast')].map(({ textContent }) => textContent)

beforeEach(() => {
  localStorage.setItem('uid', String(account!.uid))
  localStorage.setItem('token', account!.token)
  document.body.replaceChildren()
  send.mockClear()
})

test('a picture is stored once, and one without a digest takes nobody’s place', async () => {
  const poster = new File(['Kivo'], 'poster.jpg')
  const address = await ossUpload(poster)
  expect(await (await fetch(address)).text()).toBe('Kivo')
  expect(await ossUpload(poster)).toBe(address)
  expect(send).toHaveBeenCalledTimes(1)

  const names = await Promise.all([1, 2].map(() => ossUpload(poster, { useMd5Name: false })))
  expect(new Set(names).size).toBe(2)
})

test.each([
  ['no leave', { path: '/api/oss/fetchUploadSign', status: -5, message: '' }, 10, '上传失败', {}],
  ['exactly 20 MiB', { path: '/none' }, 20 * 1024 * 1024, '上传文件大小不能超过 20MB!', {}],
  ['more than 20 MiB', { path: '/none' }, 20 * 1024 * 1024 + 1, '', { msg: '大小超过20M' }],
])('%s stores nothing', async (_case, fault, size, toast, failure) => {
  await order(fault)
  await expect(ossUpload(new File([new Uint8Array(size)], 'a.png'))).rejects.toMatchObject(failure)
  expect(toasts()).toEqual(toast ? expect.arrayContaining([toast]) : [])
  expect(send).not.toHaveBeenCalled()
})

test('a picture that the phone knows is stored by it; giving up is no failure to tell', async () => {
  const call = vi.spyOn(kivo, 'call')
  expect(await uploadImg('https://a.example/1.png')).toBe('https://a.example/1.png')
  expect(call).not.toHaveBeenCalled()
  call.mockResolvedValueOnce({ status: 0, data: { url: 'https://b.example/2.png' } })
  expect(await uploadImg('/sd/2.png')).toBe('https://b.example/2.png')
  call.mockResolvedValueOnce({ status: 2, data: null })
  await expect(uploadImg('/sd/3.png')).rejects.toThrow(Cancelled)
  expect(toasts()).toEqual([])
  call.mockResolvedValueOnce({ status: -1, data: null, message: '功能开发中' })
  await expect(uploadImg('/sd/4.png')).rejects.toThrow('功能开发中')
  expect(toasts()).toEqual(['功能开发中'])
})
