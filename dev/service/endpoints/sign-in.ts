import { constants, generateKeyPairSync, privateDecrypt } from 'node:crypto'
import { STATUS } from '../codes'
import { refuse, type Endpoints } from '../http'
import { isCaptchaPassed, passCaptcha } from '../outside'
import { sessionRecord, userRecord } from '../records'
import type { Account } from '../types'
import type { World } from '../world'

/** Every mobile number gets this code. */
const SMS_CODE = '8888'
/** Every account with a mobile number has this password. */
const PASSWORD = 'kivo8888'

/** Codes for signing in and binding are sent only after the slider captcha. */
const CODE_TYPES_WITH_CAPTCHA = ['4', '9']

const keys = generateKeyPairSync('rsa', { modulusLength: 1024 })

/** Takes the padding off by hand: the platform no longer does it for this kind. */
function decrypt(cipher: string) {
  const block = privateDecrypt(
    { key: keys.privateKey, padding: constants.RSA_NO_PADDING },
    Buffer.from(cipher, 'base64'),
  )
  return block.subarray(block.indexOf(0, 2) + 1).toString()
}

const GUIDES = [
  'CREATE_ISLAND',
  'BIND_STEAM',
  'USER_SETTING',
  'CHANNEL_TYPE',
  'ISLAND_SETTING',
  'TEXT_CHANNEL_SEND_MSG',
  'TEXT_CHANNEL_MSG_CONTEXT_MENU',
  'WELCOME_VOICE_CHANNEL',
  'FEATURE_VOICE_RECORD',
  'FEATURE_ARTICLE_COLLECT',
]

/** Whoever signs in with a new number becomes a user, to whom the guide shows everything. */
export const register = (world: World, mobile: string) =>
  world.addAccount({
    nickName: `新朋友${mobile.slice(-4)}`,
    mobile,
    guideTips: JSON.stringify(Object.fromEntries(GUIDES.map((name) => [name, { needToShow: true }]))),
  })

export const signedIn = (world: World, account: Account) => ({
  accountInfo: userRecord(account, account.uid),
  tokenInfo: { token: world.tokenOf(account.uid), uid: account.uid },
})

export const checkCode = (code: string | undefined) => {
  if (code !== SMS_CODE) refuse(STATUS.refused, '验证码错误')
}

export const checkFreeNumber = (world: World, mobile: string) => {
  if (world.accountByMobile(mobile)) refuse(STATUS.refused, '该手机号已绑定其他账号')
}

export const signIn: Endpoints = {
  'GET /captcha/pass': { open: ({ fields }) => passCaptcha(fields.token ?? '') },
  '/smsV2/send': {
    open({ fields }) {
      const needsCaptcha = CODE_TYPES_WITH_CAPTCHA.includes(fields.codeType ?? '')
      if (needsCaptcha && !isCaptchaPassed(fields)) refuse(STATUS.refused, '请先完成滑块验证')
    },
  },
  '/smsV2/validCode': { open: ({ fields }) => checkCode(fields.code) },
  '/login/v2': {
    open({ fields: { mobile = '', code }, world }) {
      checkCode(code)
      const account = world.accountByMobile(mobile)
      return signedIn(world, account ?? register(world, mobile))
    },
  },
  '/api/rsa/keys': {
    open: () => ({ list: [String(keys.publicKey.export({ type: 'spki', format: 'pem' }))] }),
  },
  '/web/kivo/login-for-staff': {
    open({ fields, world }) {
      const account = world.accountByMobile(fields.mobile ?? '')
      if (!account || decrypt(fields.password ?? '') !== PASSWORD) refuse(STATUS.refused, '手机号或密码错误')
      return signedIn(world, account)
    },
  },
  '/minappV2/getUserInfoByToken': ({ user, world }) => ({ webAuthUser: sessionRecord(world, user) }),
  '/accountV2/bindMobile'({ fields: { mobile = '', code }, user, world }) {
    checkCode(code)
    checkFreeNumber(world, mobile)
    user.mobile = mobile
  },
  '/accountV2/updateMobile'({ fields: { mobile = '', code, unbindMobile, unbindCode }, user, world }) {
    checkCode(unbindCode)
    checkCode(code)
    if (unbindMobile !== user.mobile) refuse(STATUS.refused, '原手机号不正确')
    checkFreeNumber(world, mobile)
    user.mobile = mobile
  },
}
