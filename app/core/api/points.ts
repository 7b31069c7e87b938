import { apiClient } from '../requests/http'
import { pointsCalls } from '../points'
import type { Replies } from '../requests/replies'
import type { Id, InIsland } from './common'

export const getPointsBaseInfo = (fields: InIsland) =>
  apiClient.post<Replies['/kivo/points/base-info']>('/kivo/points/base-info', fields)
export const { changeMemberPoints, transferMemberPoints } = /* @__PURE__ */ pointsCalls(apiClient.post)
export const getPointsAccountInfo = (fields: InIsland & { memberUid: Id }) =>
  apiClient.post<Replies['/kivo/points/account/info']>('/kivo/points/account/info', fields)
