import { apiClient, path, type RequestOptions } from '../requests/http'
import type { Replies } from '../requests/replies'
import type { Id } from './common'
import { gatewayClient } from './gateway'

/** What the service decides about its clients. */
export interface ClientConfig {
  /** Messages carry their mentions as tokens. */
  messageMentionControl?: boolean | number
  /** The choices of a channel's slow mode. */
  slowModeList?: { duration: number; label: string }[]
  /** Organisation id of the risk-control captcha. */
  verifyOrg?: string
  [name: string]: unknown
}

export const getClientConfigs = ({
  clientType,
  clientVersion,
}: {
  clientType: number
  clientVersion: string
}) =>
  apiClient.get<Replies['GET /api/kivo/client/configs']>(
    path`/api/kivo/client/configs?clientType=${clientType}&clientVersion=${clientVersion}`,
  )

export const checkUpgrade = () =>
  apiClient.post<{ canUpgrade?: boolean; upgradeInfo?: string }>('/api/checkUpgrade')

export interface MqttBrokerConfig {
  endpoints: { host: string; token: string }[]
  groupId: string
  port: number
  /** Seconds between reconnection checks. */
  retryInterval?: number
  /** Failed attempts before the next endpoint's turn. */
  retryNumber?: number
}

export const getMqttApplyToken = (options?: RequestOptions) =>
  apiClient.post<{ config: MqttBrokerConfig }>('/api/getMqttApplyToken', {}, options)

export interface Advert {
  ids?: string
  title?: string
  content?: string
  link?: string
  [field: string]: unknown
}

export const getAdvertDetail = () => apiClient.post<Advert>('/kivo/advert/detail')
export const reportAdvert = ({ advertId }: { advertId: Id }) =>
  apiClient.post('/kivo/advert/report', { advertId })

/** The reply's `tips` is JSON text. */
export const getUserGuideTips = () => apiClient.post<{ tips?: string }>('/user/guide/tips')
export const updateUserGuideTips = ({ tips }: { tips: object }) =>
  apiClient.post('/user/guide/tips/update', { tips: JSON.stringify(tips) })

/** Where the instant-messaging client connects. */
export const getImConfig = () => gatewayClient.post<{ host: string; token: string }>('g/v1/im/config')
