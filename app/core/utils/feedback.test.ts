import { beforeEach, expect, test, vi } from 'vitest'
import { registerOpeners, type PopupOpeners } from '../popups/openers'
import {
  getPlayAnimateAudioByStorage,
  hideLoading,
  notifyMsg,
  setPlayAnimateAudioToStorage,
  showLoading,
  showModal,
  showStartPage,
  waitOnLine,
} from './feedback'

/** Popups on the screen by their text. */
const shown: string[] = []

function show({ text }: { text: string }) {
  shown.push(text)
  let open = true
  const close = () => {
    if (open) shown.splice(shown.indexOf(text), 1)
    open = false
  }
  return Object.assign(new Promise<never>(() => {}), { close, isOpen: () => open })
}

const setOnline = (online: boolean) => vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(online)

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  registerOpeners({ loadingMark: show, startPage: show })
})

test('there is one loading mark, and the first one takes any other with it after 10 s', () => {
  showLoading('one')
  vi.advanceTimersByTime(9000)
  showLoading('two')
  expect(shown).toEqual(['two'])
  vi.advanceTimersByTime(1000)
  expect(shown).toEqual([])
  showLoading()
  hideLoading()
  expect(shown).toEqual([])
})

test('the start page fades after 3 s; a new one replaces it at once and stays for its own time', () => {
  setOnline(true)
  showStartPage('one')
  vi.advanceTimersByTime(3100)
  showStartPage('two')
  expect(shown).toEqual(['two'])
  vi.advanceTimersByTime(1000)
  expect(shown).toEqual(['two'])
  vi.advanceTimersByTime(2500)
  expect(shown).toEqual([])
})

test('without network the start page stays until the window is online', () => {
  setOnline(false)
  waitOnLine()
  vi.advanceTimersByTime(60_000)
  expect(shown).toEqual(['网络已断开'])
  window.dispatchEvent(new Event('online'))
  vi.advanceTimersByTime(500)
  expect(shown).toEqual([])
})

test.each([
  [{ confirm: true as const }, 1],
  [{ cancel: true as const }, 1],
  [{}, 0],
])('a modal that ends with %j calls back %i times', async (outcome, calls) => {
  const modal = vi.fn<PopupOpeners['modal']>(async () => outcome)
  registerOpeners({ modal })
  const success = vi.fn()
  expect(await showModal({ title: 't', success })).toBe(outcome)
  expect(success).toHaveBeenCalledTimes(calls)
  expect(modal).toHaveBeenCalledWith({ title: 't', confirmText: '确定', cancelText: '取消' })
})

test('every user has their own sound switches, on until they are turned off', () => {
  expect(getPlayAnimateAudioByStorage('MUTE')).toBe('')
  localStorage.setItem('uid', '5')
  expect(getPlayAnimateAudioByStorage('MUTE')).toBe(true)
  setPlayAnimateAudioToStorage('MUTE', false)
  expect(getPlayAnimateAudioByStorage('MUTE')).toBe(false)
  expect(getPlayAnimateAudioByStorage()).toEqual({ MUTE: false })
  localStorage.setItem('uid', '6')
  expect(getPlayAnimateAudioByStorage('MUTE')).toBe(true)
})

test("a notification goes by itself after 5 s; without the user's leave there is none", async () => {
  const close = vi.fn()
  class Notice {
    static permission = 'default'
    static requestPermission = vi.fn(async () => 'denied')
    onshow?: () => void
    close = close
  }
  vi.stubGlobal('Notification', Notice)
  await expect(notifyMsg({ title: 'a' })).rejects.toThrow('用户拒绝开启通知')
  Notice.permission = 'denied'
  await expect(notifyMsg({ title: 'a' })).rejects.toThrow('用户设置了不同意使用通知')
  Notice.permission = 'granted'
  const notice = (await notifyMsg({ title: 'a' })) as unknown as Notice
  notice.onshow!()
  vi.advanceTimersByTime(4999)
  expect(close).not.toHaveBeenCalled()
  vi.advanceTimersByTime(1)
  expect(close).toHaveBeenCalled()
})
