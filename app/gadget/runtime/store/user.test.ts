import { beforeEach, expect, it, vi } from 'vitest'
import { ApiError } from '@/core/requests/http'
import { bus } from '../bus'
import { checkSignedIn } from '../navigation'
import { LOGOUT, UPDATE_USER_INFO_BY_TOKEN, user } from './user'

const ask = vi.hoisted(() => vi.fn())
vi.mock('../api/users', () => ({ getUserInfoByToken: ask, checkEditorRole: async () => ({ status: 0 }) }))

const record = { webAuthUser: { user: { uid: 7, nickName: '小七', avatarUrl: '' }, token: 'a' } }
const lost = new ApiError({ err: new Error('Network Error') })

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.setItem('token', 'a')
  localStorage.setItem('uid', '7')
  ask.mockReset().mockResolvedValue(record)
  LOGOUT()
})

it('nobody is a guest because the record is late: it is asked for again, and at once when the network is back', async () => {
  ask.mockRejectedValueOnce(lost).mockRejectedValueOnce(lost)
  const known = UPDATE_USER_INFO_BY_TOKEN()
  expect([user.user.uid, user.isLoaded]).toEqual([7, false])
  await vi.advanceTimersByTimeAsync(2000)
  expect(ask).toHaveBeenCalledTimes(2)
  dispatchEvent(new Event('online'))
  await known
  expect([user.user.nickName, user.isLoaded]).toEqual(['小七', true])
})

it('whoever leaves meanwhile stays signed out, also when the answer comes after all', async () => {
  ask.mockRejectedValueOnce(lost)
  const known = UPDATE_USER_INFO_BY_TOKEN()
  LOGOUT()
  await vi.advanceTimersByTimeAsync(100_000)
  await known
  expect(user.user.uid).toBe(0)
  await UPDATE_USER_INFO_BY_TOKEN()
  expect(user.user.uid).toBe(7)
})

it('whoever presses a button before the page knows its user need not press it again', () => {
  bus.$on('EVENTBUS_LOGIN', UPDATE_USER_INFO_BY_TOKEN)
  expect(checkSignedIn()).toBe(true)
  LOGOUT()
  localStorage.removeItem('token')
  expect(checkSignedIn()).toBe(false)
  bus.$off('EVENTBUS_LOGIN', UPDATE_USER_INFO_BY_TOKEN)
})

it('views that have begun with a user hear only of others', async () => {
  const heard = vi.fn()
  bus.$on('LOGIN_SUCCESS', heard)
  await UPDATE_USER_INFO_BY_TOKEN({ isBegun: true })
  expect([user.isLoaded, heard.mock.calls.length]).toEqual([true, 0])
  await UPDATE_USER_INFO_BY_TOKEN()
  expect(heard).toHaveBeenCalledOnce()
})

it('only the service ends a session', async () => {
  ask.mockResolvedValueOnce({})
  await UPDATE_USER_INFO_BY_TOKEN()
  expect(user.user.uid).toBe(0)
})
