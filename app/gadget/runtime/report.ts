import type { SystemInfo } from '@contract/gadget-bridge'
import { settings } from '@/core/constants'
import { CLIENT_TYPE_PLAT, DEV_HOST_NAME, IS_DEV, PROD_HOST_NAME, UID } from './constants'
import { currentRoute } from './router'

let host: Partial<SystemInfo> = { clientType: 3, version: 'web' }

/** What the reports say of the host; it stays as it was at the start. */
export const setReportedHost = (info: SystemInfo | undefined) => void (host = info ?? host)

function deviceId(): string {
  const known = localStorage.getItem('uuid') ?? crypto.randomUUID()
  localStorage.setItem('uuid', known)
  return known
}

function collector(test: boolean): string {
  const { production, test: testHost } = settings.collector.host
  if (location.host === PROD_HOST_NAME) return production
  const isTest =
    test || IS_DEV !== 0 || location.host === DEV_HOST_NAME || location.href.includes('apiTest=1')
  return isTest ? testHost : production
}

type ReportFields = Record<string, string | number | undefined>

/** Tells the service's collector that something happened; nobody waits for its answer. */
export function $reportEvent(eventName: string, fields: ReportFields = {}, { test = false } = {}): void {
  const all: ReportFields = {
    eventName,
    requestId: crypto.randomUUID(),
    plat: CLIENT_TYPE_PLAT[host.clientType ?? 3],
    deviceId: deviceId(),
    t: Date.now(),
    appName: 'kivo',
    uid: localStorage.getItem(UID) ?? 'null',
    vName: host.version,
    vCode: 1,
    pName: 'kivo',
    osInfo: navigator.userAgent,
    ...fields,
  }
  const query = Object.keys(all)
    .sort()
    .map((name) => `${name}=${encodeURIComponent(String(all[name]))}`)
  new Image().src = `${collector(test)}/v1/s/log.gif?${query.join('&')}`
}

/** Reports which gadget was opened, where in it and how. */
export function openGadgetReport(): void {
  const { path = '/', query = {} } = currentRoute() ?? {}
  const isLedElsewhere = query.path !== undefined && query.path !== path
  const source =
    query.source === undefined ? (isLedElsewhere ? 1 : path === '/' ? 2 : 0) : String(query.rpsrc)
  $reportEvent('miniapp_visit', {
    path: location.pathname.replace('/gadget', ''),
    source,
    ...(query.islandId ? { groupId: String(query.islandId) } : { query: JSON.stringify(query) }),
  })
}

declare global {
  interface Window {
    _hmt?: unknown[][]
  }
}

/** Events for the web analytics, where a page has them. */
export const $ba = {
  trackEvent(category: string, action = 'default', label = '', _value = ''): void {
    ;(window._hmt ??= []).push(['_trackEvent', category, action, label])
  },
}
