const EMAIL = /^[\w.+-]+@[\w-]+(?:\.[\w-]+)+$/
const MOBILE = /^(?:0|86|17951)?1[3-9]\d{9}$/

/** An e-mail address or a mainland mobile number. */
export const isAlipayAccount = (account: string) => EMAIL.test(account) || MOBILE.test(account)

/** A bound account as others may see it: "abc***@mail.cn", "138****5678". */
export function maskAccount(account: string): string {
  const at = account.lastIndexOf('@')
  if (at > 0) return `${account.slice(0, Math.min(3, at))}***${account.slice(at)}`
  return account.replace(/(\d{3})\d{4}(\d{4})/, '$1****$2')
}
