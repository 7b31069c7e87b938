import type { completeThirdPartyRegister, ThirdPartySignIn } from '@/core/api'
import { bus } from '@/core/bus'
import { openers } from '@/core/popups/openers'
import { linkWallets } from '@/core/outside-accounts/wallets'

export type OutsideSignIn = ThirdPartySignIn

type Registration = Awaited<ReturnType<typeof completeThirdPartyRegister>>

/**
 * Signs in with what an outside account has given, and tells whether it did. Somebody new binds a mobile number first;
 * rejects when they don't.
 */
export async function completeSignIn({ registerCode, token, user }: OutsideSignIn): Promise<boolean> {
  if (registerCode) {
    const made = (await openers.manageMobileBinding({ typeName: 'register', registerCode })) as Registration
    bus.$emit('SET_WX_LOGIN', { account: made.accountInfo, token: made.token })
    // The service asks whose wallets they are.
    void linkWallets(made.upowerAddresses).catch(() => {})
    return true
  }
  if (!user || !token) return false
  bus.$emit('SET_WX_LOGIN', { account: user, token, promptMobileBinding: !user.mobile })
  return true
}
