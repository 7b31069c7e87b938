import { beforeEach, expect, test, vi } from 'vitest'
import { getUserInfo } from '@/core/api'
import { ApiError, httpHooks } from '@/core/requests/http'
import { UNREACHABLE } from '@/core/requests'
import { showUserInfo } from './show'

vi.mock('@/core/api', async (original) => ({ ...(await original<object>()), getUserInfo: vi.fn() }))

const OPENING = 60
const settled = (ms = 0) => new Promise((done) => setTimeout(done, ms))
const toast = vi.fn()
httpHooks.toast = toast

/** Opens the card of a user whose profile has yet to come. */
async function open() {
  let answer!: { resolve: (reply: never) => void; reject: (error: unknown) => void }
  vi.mocked(getUserInfo).mockReturnValue(new Promise((resolve, reject) => (answer = { resolve, reject })))
  const popup = showUserInfo({ event: new MouseEvent('click'), options: { uid: 7 } }) as unknown as {
    isOpen: () => boolean
  }
  await vi.waitFor(() => expect(getUserInfo).toHaveBeenCalled(), { timeout: 120_000 })
  return { popup, ...answer }
}

beforeEach(() => vi.clearAllMocks())

test('a click elsewhere closes the card also while it loads', async () => {
  const { popup } = await open()
  await settled(OPENING)
  document.body.click()
  expect(popup.isOpen()).toBe(false)
})

test('without an answer the user learns why there is no card', async () => {
  const { popup, reject } = await open()
  reject(new ApiError({ err: new Error('cut off') }))
  await settled()
  expect(popup.isOpen()).toBe(false)
  expect(toast).toHaveBeenCalledWith({ message: UNREACHABLE, type: 'error' })
})
