import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createApp, type App } from 'vue'
import { getIslandMember, grantMemberRole, revokeMemberRole } from '@/core/api'
import { ApiError, httpHooks } from '@/core/requests/http'
import { directives } from '@/widgets/directives'
import MemberRolePopup from './MemberRolePopup.vue'

vi.mock('@/core/api', async (original) => ({
  ...(await original<object>()),
  listIslandRoles: async () => ({ list: [{ id: 3, title: '队长' }] }),
  getIslandMemberRoles: async () => ({ list: [] }),
  grantMemberRole: vi.fn(async () => ({})),
  revokeMemberRole: vi.fn(async () => ({})),
  getIslandMember: vi.fn(),
}))

const toast = vi.fn()
httpHooks.toast = toast

let app: App
let row: HTMLElement
beforeEach(async () => {
  vi.clearAllMocks()
  app = createApp(MemberRolePopup, {
    islandId: 1,
    userId: 9,
    member: { uid: 9 },
    memberUserMaxLevel: 5,
  })
  for (const [name, directive] of Object.entries(directives)) app.directive(name, directive)
  app.mount(document.body.appendChild(document.createElement('div')))
  row = await vi.waitFor(() => document.querySelector<HTMLElement>('.role')!.closest('button')!)
})
afterEach(() => app.unmount())
const isTicked = (state: boolean) =>
  vi.waitFor(() => expect(row.getAttribute('aria-checked')).toBe(String(state)))

it('tells of no failure when a role was given and only the new colour is missing', async () => {
  vi.mocked(getIslandMember).mockRejectedValue(new ApiError({ err: new Error('cut off') }))
  row.click()
  await vi.waitFor(() => expect(getIslandMember).toHaveBeenCalled())
  await new Promise((done) => setTimeout(done))
  expect(grantMemberRole).toHaveBeenCalledOnce()
  await isTicked(true)
  expect(toast).not.toHaveBeenCalled()
})

it('takes a role back before its colour has come, and reads the last colour last', async () => {
  const answers: (() => void)[] = []
  vi.mocked(getIslandMember).mockImplementation(
    () => new Promise((resolve) => answers.push(() => resolve({ member: { uid: 9 } } as never))),
  )
  row.click()
  await isTicked(true)
  row.click()
  await isTicked(false)
  expect(revokeMemberRole).toHaveBeenCalledOnce()
  expect(getIslandMember).toHaveBeenCalledOnce()
  answers[0]!()
  await vi.waitFor(() => expect(getIslandMember).toHaveBeenCalledTimes(2))
})
