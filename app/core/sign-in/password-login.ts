import { getRsaKeys, loginForStaff } from '../api'
import { store } from '../store'

async function signInWith(key: string, mobile: string, password: string): Promise<void> {
  const { JSEncrypt } = await import('jsencrypt')
  const rsa = new JSEncrypt()
  rsa.setPublicKey(key)
  const encrypted = rsa.encrypt(password)
  if (!encrypted) throw new Error('the password cannot be encrypted')
  const { accountInfo, tokenInfo } = await loginForStaff({ mobile, password: encrypted })
  if (!accountInfo || !tokenInfo) throw new Error('the sign-in gave no account')
  await store.dispatch('SET_WX_LOGIN', { account: accountInfo, token: tokenInfo.token })
}

/** Signs a staff account in. The service says which keys it takes, not which of them is current: all are tried. */
export async function passwordLoginAsync(mobile: string, password: string): Promise<void> {
  const { list } = await getRsaKeys()
  await Promise.any(list.map((key) => signInWith(key, mobile, password)))
}

/** The same for callers that don't wait; the client's toasts tell of a refusal. */
export const passwordLogin = (mobile: string, password: string): void =>
  void passwordLoginAsync(mobile, password).catch(() => {})
