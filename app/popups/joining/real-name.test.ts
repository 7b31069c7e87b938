import { beforeEach, expect, test, vi } from 'vitest'
import { getUserIdentityInfo } from '@/core/api'
import { ApiError } from '@/core/requests/http'
import { popupOpeners } from '../shared-popups'

vi.mock('@/core/api', async (original) => ({
  ...(await original<object>()),
  getUserIdentityInfo: vi.fn(),
}))
vi.mock('qrcode', () => ({ default: { toDataURL: async () => '' } }))

const press = (name: string) =>
  vi.waitFor(() => {
    const buttons = [...document.querySelectorAll<HTMLButtonElement>('.zu-dialog button')]
    buttons.find((button) => button.textContent.trim() === name)!.click()
  }, 20_000)

const outcomes: unknown[] = []
beforeEach(() => void (outcomes.length = 0))

test('an unproved name may be checked again and again, until the user gives up', async () => {
  vi.mocked(getUserIdentityInfo).mockResolvedValue({ hasCertify: false })
  const outcome = popupOpeners.realName({ success: (given) => outcomes.push(given) })
  await press('已完成认证')
  await press('重试')
  vi.mocked(getUserIdentityInfo).mockRejectedValue(new ApiError({ err: new Error('cut off') }))
  await press('已完成认证')
  await press('未完成认证')
  expect(await outcome).toEqual({ cancel: true })
  expect(outcomes).toEqual([{ cancel: true }])
})

test('a proved name is confirmed', async () => {
  vi.mocked(getUserIdentityInfo).mockResolvedValue({ hasCertify: true })
  const outcome = popupOpeners.realName({})
  await press('已完成认证')
  await press('确认')
  expect(await outcome).toEqual({ confirm: true })
})
