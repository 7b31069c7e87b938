import { createCipheriv, createHash } from 'node:crypto'
import { defaultServiceSettings } from '../../contract/service-settings'

export interface Report {
  eventName: string
  params: Record<string, unknown>
}

const { apiKey, passphrase } = defaultServiceSettings.collector
const secret = createHash('sha512').update(passphrase).digest()
const KEPT = 500

/** What a client must send as `sign` with this body. */
export function signReport(body: string) {
  const cipher = createCipheriv('aes-256-cbc', secret.subarray(0, 32), secret.subarray(32, 48))
  const text = cipher.update(body, 'utf8', 'base64') + cipher.final('base64')
  return createHash('sha256').update(text).digest('hex')
}

/** Takes the clients' usage reports and keeps the newest for those who want to look. */
export function createCollector() {
  const reports: Report[] = []
  const keep = (report: Report) => {
    reports.push(report)
    if (reports.length > KEPT) reports.shift()
  }
  return {
    reports,
    /** Gives the HTTP status of the reply. */
    takeEvent(body: string, key: unknown, sign: unknown) {
      if (key !== apiKey || sign !== signReport(body)) return 403
      const { common, params } = JSON.parse(body) as {
        common: { eventName: string }
        params: Report['params']
      }
      keep({ eventName: common.eventName, params })
      return 204
    },
    takePixel(query: URLSearchParams) {
      const { eventName = '', ...params } = Object.fromEntries(query)
      keep({ eventName, params })
    },
  }
}
