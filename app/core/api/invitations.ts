import type { Replies } from '../requests/replies'
import type { UserBrief } from '../types'
import type { Id, InIsland, TokenList, TokenPage } from './common'
import { gatewayClient } from './gateway'

export interface InviteInfo extends UserBrief {
  nickNameColor?: string
  nickNameFancyColor?: string
  joinText?: string
  inviteUserNum?: number
}

/** The user's own place among those who invite, with the link and code to hand out. */
export const getUserInviteInfo = (fields: InIsland) =>
  gatewayClient.post<Replies['/g/v1/island/user/invite/info']>('/g/v1/island/user/invite/info', fields)
export const getInviteSettingInfo = (fields: InIsland) =>
  gatewayClient.post<Replies['/g/v1/island/invite/setting/info']>('/g/v1/island/invite/setting/info', fields)
export const submitInviteCode = (fields: InIsland & { inviteCode: string }) =>
  gatewayClient.post<{ success: boolean; inviteByNickName?: string }>(
    '/g/v1/island/user/submit/invite/code',
    fields,
  )
/** `op` is an `INVITE_SWITCH_OP` value. */
export const operateInviteSetting = (fields: InIsland & { op: number }) =>
  gatewayClient.post('/g/v1/island/invite/setting/op', fields)
export const resetInviteHistory = (fields: InIsland) =>
  gatewayClient.post('/g/v1/island/invite/history/reset', fields)
/** The ranking (`queryUid` 0), or the members whom a user invited. */
export const getInviteHistoryList = ({ size = 20, ...fields }: InIsland & TokenPage & { queryUid?: Id }) =>
  gatewayClient.post<TokenList<InviteInfo>>('/g/v1/island/invite/history/list', { ...fields, size })
export const exportInviteHistory = (fields: InIsland) =>
  gatewayClient.post<{ excelUrl: string }>('/g/v1/island/invite/history/export', fields)
