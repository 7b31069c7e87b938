import { expect, it, vi } from 'vitest'
import { createApp } from 'vue'
import { getIslandMember, grantMemberRole } from '@/core/api'
import { ApiError, httpHooks } from '@/core/requests/http'
import { directives } from '@/widgets/directives'
import MemberRolePopup from './MemberRolePopup.vue'

vi.mock('@/core/api', async (original) => ({
  ...(await original<object>()),
  listIslandRoles: async () => ({ list: [{ id: 3, title: '队长' }] }),
  getIslandMemberRoles: async () => ({ list: [] }),
  grantMemberRole: vi.fn(async () => ({})),
  getIslandMember: vi.fn(),
}))

it('tells of no failure when a role was given and only the new colour is missing', async () => {
  const toast = vi.fn()
  httpHooks.toast = toast
  vi.mocked(getIslandMember).mockRejectedValue(new ApiError({ err: new Error('cut off') }))
  const app = createApp(MemberRolePopup, {
    islandId: 1,
    userId: 9,
    member: { uid: 9 },
    memberUserMaxLevel: 5,
  })
  for (const [name, directive] of Object.entries(directives)) app.directive(name, directive)
  app.mount(document.body.appendChild(document.createElement('div')))
  await vi.waitFor(() => expect(document.querySelector('.role')).toBeTruthy())
  const row = document.querySelector<HTMLElement>('.role')!
  row.click()
  await vi.waitFor(() => expect(getIslandMember).toHaveBeenCalled())
  await new Promise((done) => setTimeout(done))
  expect(grantMemberRole).toHaveBeenCalledOnce()
  expect(row.getAttribute('aria-checked')).toBe('true')
  expect(toast).not.toHaveBeenCalled()
  app.unmount()
})
