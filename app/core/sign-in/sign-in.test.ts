import { generateKeyPairSync, privateDecrypt, constants } from 'node:crypto'
import { expect, test, vi } from 'vitest'
import { getRsaKeys, loginForStaff } from '../api'
import { showBindingMobile } from './mobile-guard'
import { registerOpeners } from '../popups/openers'
import { passwordLoginAsync } from './password-login'
import { store } from '../store'

vi.mock('../api', async (original) => ({
  ...(await original<object>()),
  getRsaKeys: vi.fn(),
  loginForStaff: vi.fn(),
}))

const dispatch = vi.spyOn(store, 'dispatch').mockResolvedValue(undefined as never)

const pairs = [0, 1].map(() => generateKeyPairSync('rsa', { modulusLength: 2048 }))
const keys = pairs.map(({ publicKey }) => publicKey.export({ type: 'spki', format: 'pem' }) as string)

/** The text under PKCS #1 v1.5: after the padding's closing zero. */
function decrypt(text: string, pair: number): string {
  const key = { key: pairs[pair]!.privateKey, padding: constants.RSA_NO_PADDING }
  const bytes = privateDecrypt(key, Buffer.from(text, 'base64'))
  return bytes.subarray(bytes.indexOf(0, 2) + 1).toString()
}

test('a password signs in under whichever key is current', async () => {
  vi.mocked(getRsaKeys).mockResolvedValue({ list: keys })
  vi.mocked(loginForStaff).mockImplementation(async ({ password }) => {
    if (decrypt(password, 1) !== 'secret 密码') throw new Error('wrong password')
    return { accountInfo: { uid: 5, nickName: '', avatarUrl: '' }, tokenInfo: { token: 't' } }
  })
  await passwordLoginAsync('13800000000', 'secret 密码')
  expect(dispatch.mock.calls).toEqual([
    ['SET_WX_LOGIN', { account: { uid: 5, nickName: '', avatarUrl: '' }, token: 't' }],
  ])
})

test.each([
  ['every attempt is refused', keys],
  ['there are no keys', []],
])('the sign-in rejects when %s', async (_, list) => {
  vi.mocked(getRsaKeys).mockResolvedValue({ list })
  vi.mocked(loginForStaff).mockRejectedValue(new Error('refused'))
  await expect(passwordLoginAsync('13800000000', 'x')).rejects.toThrow()
})

test.each([
  ['signed out', 0, undefined, false],
  ['with a number', 5, '138', false],
  ['without a number', 5, undefined, true],
])('a user %s is sent to the mobile binding: %s', async (_, uid, mobile, stops) => {
  Object.assign(store.state.user.user, { uid, mobile })
  dispatch.mockClear()
  registerOpeners({ manageMobileBinding: async () => undefined })
  const binding = showBindingMobile()
  expect(Boolean(binding)).toBe(stops)
  await binding
  expect(dispatch).toHaveBeenCalledTimes(stops ? 1 : 0)
})
