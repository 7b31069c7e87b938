const agent = () => navigator.userAgent

/** Whether the page runs on a phone, and so in the phone app. */
export const isMobile = (): boolean =>
  /android|webos|iphone|ipad|ipod|blackberry|windows phone/i.test(agent())

export const isAnd = (): boolean => /Android|Adr/.test(agent())
export const isIos = (): boolean => /\(i[^;]+;(?: U;)? CPU.+Mac OS X/.test(agent())

declare global {
  interface Window {
    /** Set by the partner's phone app, which shows these pages as well. */
    partner_app?: unknown
  }
}

const isMarkedAsApp = () =>
  Boolean(window.partner_app) || new URLSearchParams(location.search).has('partner_client')

/** Whether the partner's phone app shows the page; as a promise it rejects when not. */
export function isApp(): boolean
export function isApp(asPromise: true): Promise<void>
export function isApp(asPromise = false): boolean | Promise<void> {
  if (!asPromise) return isMarkedAsApp() || agent().includes('partnerapp')
  return isMarkedAsApp() ? Promise.resolve() : Promise.reject(new Error('not in the app'))
}

/** Facts about the browser. */
export const page = { infos: () => ({ isWechat: /MicroMessenger/i.test(agent()) }) }
