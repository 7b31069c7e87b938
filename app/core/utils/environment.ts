import { IS_TEST, WEB_DEV_CONFIG_DATA_KEY } from '../constants'

/**
 * Whether this is the desktop client and not the one in a browser. Each is built from the same sources and goes without
 * what stands behind the other one's value.
 */
export const isDesktopClient = import.meta.env.MODE !== 'web'
/** Whether each tab has a user of its own, which testers can switch on in a browser; fixed when the page loads. */
export const isMultiUserMode =
  !isDesktopClient && localStorage.getItem(WEB_DEV_CONFIG_DATA_KEY.IS_MULTI_USER_MODE) === 'true'

const nothing = () => {}

/** Runs the function that is meant for this kind of build. */
export function envJudgment({
  prod = nothing,
  test = nothing,
}: {
  prod?: () => void
  test?: () => void
}): void {
  if (IS_TEST) test()
  else prod()
}

export function getOs(): 'Mac' | 'Win' | 'Other' {
  if (/mac/i.test(navigator.platform)) return 'Mac'
  return /win/i.test(navigator.platform) ? 'Win' : 'Other'
}

export const isAnd = () => /Android|Adr/.test(navigator.userAgent)
export const isIos = () => /\(i[^;]+;( U;)? CPU.+Mac OS X/.test(navigator.userAgent)

/** Calls back on a phone's browser only. */
export function changeMobile(callback: (phone: { isAnd: boolean; isIos: boolean }) => void): void {
  const phone = { isAnd: isAnd(), isIos: isIos() }
  if (phone.isAnd || phone.isIos) callback(phone)
}

/** Whether the page runs inside the partner's phone app. */
export function isApp(wantPromise: true): Promise<void>
export function isApp(wantPromise?: false): boolean
export function isApp(wantPromise = false): boolean | Promise<void> {
  const marked = 'partner_app' in window || new URLSearchParams(location.search).has('partner_client')
  if (wantPromise) return marked ? Promise.resolve() : Promise.reject(new Error('not inside the partner app'))
  return marked || navigator.userAgent.includes('partner_app')
}

export const page = {
  infos: () => ({ isMobile: isAnd() || isIos(), isFirefox: /firefox/i.test(navigator.userAgent) }),
}
