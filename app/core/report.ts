import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js'
import { IS_TEST, STORAGE_UID, settings } from './constants'
import { host } from './host'
import { sessionValues } from './storage'
import { isAnd, isDesktopClient, isIos } from './utils/environment'
import { createUUID, getUUID } from './utils/ids'
import { formatParamToUrlSearch } from './utils/query'

type Params = Record<string, unknown>

const TIMEOUT = 30_000
const PLATFORM = isDesktopClient ? 'PC' : 'WEB'

let deviceId: string | undefined

/** What every report tells besides its own parameters. */
const commonFields = () => ({
  requestId: createUUID(),
  plat: PLATFORM,
  deviceId: (deviceId ??= getUUID()),
  t: Date.now(),
  appName: 'kivo',
  uid: sessionValues().getItem(STORAGE_UID),
  vName: host.appVersion,
  vCode: 1,
  pName: 'kivo',
  osInfo: navigator.userAgent,
})

const toBase64 = (bytes: Uint8Array) => btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''))

/**
 * The collector recomputes this text from the body: SHA-256 over the Base64 text of the body under AES-256-CBC.
 * Key and start value are the first 32 and the next 16 bytes of the passphrase's SHA-512 digest.
 */
async function signatureOf(body: string): Promise<string> {
  const { subtle } = globalThis.crypto
  const secret = await subtle.digest('SHA-512', utf8ToBytes(settings.collector.passphrase))
  const key = await subtle.importKey('raw', secret.slice(0, 32), 'AES-CBC', false, ['encrypt'])
  const encrypted = await subtle.encrypt(
    { name: 'AES-CBC', iv: secret.slice(32, 48) },
    key,
    utf8ToBytes(body),
  )
  const text = toBase64(new Uint8Array(encrypted))
  return bytesToHex(new Uint8Array(await subtle.digest('SHA-256', utf8ToBytes(text))))
}

async function post(eventName: string, params: Params) {
  const { host: collector, apiKey } = settings.collector
  const body = JSON.stringify({ common: { ...commonFields(), eventName }, params })
  await fetch(`${IS_TEST ? collector.test : collector.production}/v1/log/event`, {
    method: 'POST',
    headers: { apiKey, sign: await signatureOf(body), 'Content-Type': 'application/json' },
    body,
    signal: AbortSignal.timeout(TIMEOUT),
  })
}

/** Tells the collector of an event, and settles when that has ended; a failure is only logged. */
export const reportAndWait = (eventName: string, params: Params = {}): Promise<void> =>
  post(eventName, params).catch((error) => console.warn('report fail', error))

/** The same for everybody who needn't wait. */
export const report = (eventName: string, params?: Params): void => void reportAndWait(eventName, params)

const NETWORKS: Record<string, string> = { wifi: 'WIFI', '4g': '4G', '3g': '3G', '3gnet': '3G', '2g': '2G' }

function networkKind(): string {
  const word = /NetType\/(\w+)/i.exec(navigator.userAgent)?.[1] ?? ''
  return NETWORKS[word.toLowerCase()] ?? 'OTHER'
}

function platform(): string {
  if (isIos()) return 'IOS'
  return isAnd() ? 'ANDROID' : PLATFORM
}

function pixelAddress(eventName: string, params: Params): string {
  const { host: collector } = settings.collector
  const onWebSite = settings.webHost.production.startsWith(location.origin)
  const fields = { eventName, ...commonFields(), plat: platform(), net: networkKind(), ...params }
  const given = Object.entries(fields).filter(([, value]) => value !== undefined)
  const query = formatParamToUrlSearch(Object.fromEntries(given))
  return `${IS_TEST && !onWebSite ? collector.test : collector.production}/v1/s/log.gif${query}`
}

/** Reports an event by an image request; a parameter replaces the common field of its name. */
export function reportPixel(eventName: string, params: Params = {}): void {
  try {
    new Image().src = pixelAddress(eventName, params)
  } catch (error) {
    // Half a character, as a cut text has at its end, can't be part of an address.
    console.warn('report fail', error)
  }
}

interface WebLink {
  /** Where the link is: 0 in the window, 1 message, 2 post, 3 link channel, 4 private chat, 5 user card or homepage. */
  source?: 0 | 1 | 2 | 3 | 4 | 5
  webLink?: string
  groupId?: number | string
  groupListId?: number | string
  groupListTitle?: string
  channelId?: number | string
  chatUid?: number | string
  homepageUid?: number | string
}

interface StorageUsage {
  usedBytes?: number
  grantedBytes?: number
  errorMsg?: string
}

export const typedReports = {
  VIEW_WEBLINK: ({ source = 1, webLink = '', ...place }: WebLink) =>
    reportPixel('view_webLink', { source, webLink, ...place }),
  KIVO_USAGEANDQUOTA: (usage: StorageUsage) => reportPixel('kivo_usageAndQuota', { ...usage }),
}

/** The program in which an invitation page was opened. */
export function getBrowserKind(): 'WeChat' | 'QQ' | 'browser' {
  if (/MicroMessenger/i.test(navigator.userAgent)) return 'WeChat'
  return /\bQQ\//i.test(navigator.userAgent) ? 'QQ' : 'browser'
}
