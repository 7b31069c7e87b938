import { apiClient } from '../http'
import type { Replies } from '../replies'
import type { Id, InIsland } from './common'

export const getPointsBaseInfo = (fields: InIsland) =>
  apiClient.post<Replies['/kivo/points/base-info']>('/kivo/points/base-info', fields)
/** A manager's grant or, with a leading "-", deduction. */
export const changeMemberPoints = (fields: InIsland & { points: string; memberUid: Id }) =>
  apiClient.post('/kivo/points/member/change-points', fields)
export const transferMemberPoints = (fields: InIsland & { points: string; toUid: Id }) =>
  apiClient.post('/kivo/points/member/transfer-points', fields)
/** The newest bills of one kind, a `BIZ_TYPE` value, that have moved a member's points. */
export const getPointsBills = (fields: InIsland & { memberUid: Id; bizType: number }) =>
  apiClient.post<Replies['/kivo/points/account/bill/flow']>('/kivo/points/account/bill/flow', {
    ...fields,
    type: 2,
    context: '',
    size: 10,
  })
export const getPointsAccountInfo = (fields: InIsland & { memberUid: Id }) =>
  apiClient.post<Replies['/kivo/points/account/info']>('/kivo/points/account/info', fields)
