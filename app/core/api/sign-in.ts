import { apiClient, path } from '../requests/http'
import type { Replies } from '../requests/replies'
import type { SignedInUser } from '../types'

/** The result of the slider captcha. */
export type AfsFields = { afsSessionId?: string; afsToken?: string; afsSig?: string; afsScene?: string }
type Mobile = { mobile?: string; countryCode?: number | string }

// Scenes of the WeChat QR code.
export const createQRCode = (sceneStr: string) =>
  apiClient.get<{ qrcodeUrl?: string }>(path`/web/createQRCode?sceneStr=${sceneStr}&mpType=6`)

/** Empty until the scene has been scanned; an account that is new has a `registerCode` only. */
export const getTempUserInfoWithScene = (sceneStr: string) =>
  apiClient.get<{ accountInfo?: SignedInUser; token?: string; registerCode?: string } | null>(
    path`/web/getTempUserInfoWithScene?sceneStr=${sceneStr}&mpType=6`,
  )
export const getTempBindInfoWithScene = (sceneStr: string) =>
  apiClient.post<{ success?: boolean; message?: string } | null>(
    path`/web/getTempBindInfoWithScene?sceneStr=${sceneStr}&mpType=6`,
  )

/** The signed-in user's account, found by the token. */
export const getUserInfoByToken = () =>
  apiClient.post<Replies['/minappV2/getUserInfoByToken']>('/minappV2/getUserInfoByToken')

export interface ThirdPartySignIn {
  user?: SignedInUser
  token?: string
  /** Instead of a usable account, when the outside account is new here. */
  registerCode?: string
}

export const fetchQQUserInfo = (fields: { code: string; redirectUri?: string; clientType?: number }) =>
  apiClient.post<ThirdPartySignIn>('/web/login/fetchQQUserInfo', fields)
export const fetchBilibiliUserInfo = ({ code, clientType }: { code: string; clientType?: number }) =>
  apiClient.post<ThirdPartySignIn>('/web/login/fetch-bilibili-user-info', { code, clientType })

/** Finishes a sign-up that began with an outside account. */
export const completeThirdPartyRegister = (
  fields: { registerCode: string; code?: string } & Mobile & AfsFields,
) =>
  apiClient.post<{ accountInfo: SignedInUser; token: string; upowerAddresses?: string[] }>(
    '/web/login/complete-third-party-register',
    fields,
  )

export const getRsaKeys = () => apiClient.post<{ list: string[] }>('/api/rsa/keys')
/** Password sign-in; the caller encrypts the password. */
export const loginForStaff = (fields: { mobile: string; password: string }) =>
  apiClient.post<{ accountInfo?: SignedInUser; tokenInfo?: { token: string } }>(
    '/web/kivo/login-for-staff',
    fields,
  )

export const sendSmsCode = (
  fields: { codeType?: number; appType?: number; maCodeType?: number } & Mobile & AfsFields,
) => apiClient.post('/smsV2/send', fields)
export const validateSmsCode = (fields: { codeType?: number; code?: string } & Mobile) =>
  apiClient.post('/smsV2/validCode', fields)
export const loginWithSmsCode = (
  fields: { code?: string; rid?: string; packageName?: string; marketChannel?: string } & Mobile & AfsFields,
) => apiClient.post<{ accountInfo: SignedInUser; tokenInfo: { token: string } }>('/login/v2', fields)
