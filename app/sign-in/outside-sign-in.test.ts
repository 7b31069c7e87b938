import { expect, it, vi } from 'vitest'
import { confirmBindUPowerWallet } from '@/core/api'
import { bus } from '@/core/bus'
import { registerOpeners } from '@/core/popups/openers'
import { completeSignIn } from './outside-sign-in'

vi.mock('@/core/api', async (load) => ({
  ...(await load<typeof import('@/core/api')>()),
  confirmBindUPowerWallet: vi.fn(),
}))

it('links the wallets of somebody new once the session is theirs', async () => {
  const steps: string[] = []
  vi.mocked(confirmBindUPowerWallet).mockImplementation(async () => {
    steps.push('wallets')
    return { list: [] }
  })
  const accountInfo = { uid: 5, nickName: '小满', avatarUrl: '' }
  registerOpeners({
    manageMobileBinding: async () => ({ accountInfo, token: 't', upowerAddresses: ['0x1'] }),
  })
  bus.$on('SET_WX_LOGIN', () => steps.push('session'))
  expect(await completeSignIn({ registerCode: 'new' })).toBe(true)
  expect(steps).toEqual(['session', 'wallets'])
})
