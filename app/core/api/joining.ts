import { apiClient, path, type RequestOptions } from '../requests/http'
import type { Replies } from '../requests/replies'
import { savedSettings } from '../storage'
import type { JoinApply, JoinConfig } from '../types'
import type { Id, InIsland } from './common'

export type JoinQuestion = NonNullable<JoinConfig['questionList']>[number]

/** The join rule that a visitor sees, and whether the user has an application on record. */
export const getJoinConfigWeb = ({ islandId }: InIsland) =>
  apiClient.post<{ configVO: JoinConfig; hasRecord?: boolean; content?: string }>(
    path`/island/v4/islands/${islandId}/join/config/web`,
  )
/** Every join setting, for managers. */
export const getAllJoinConfig = ({ islandId }: InIsland) =>
  apiClient.post<{
    configVO: JoinConfig & { configList?: { joinType: number; question: string; answer: string }[] }
  }>(path`/island/v4/islands/${islandId}/join/config/all`)
export const createJoinConfig = ({ islandId, requestJsonData }: InIsland & { requestJsonData: string }) =>
  apiClient.post(path`/island/v4/islands/${islandId}/join/config/create`, { requestJsonData })
export const getJoinQuestions = ({ islandId }: InIsland) =>
  apiClient.post<{ list: JoinQuestion[] }>(path`/island/v4/islands/${islandId}/join/questions`)
/** `requestJsonData` is the JSON text of `{questionList}`. */
export const createJoinQuestions = ({ islandId, requestJsonData }: InIsland & { requestJsonData: string }) =>
  apiClient.post<{ passNum: number }>(path`/island/v4/islands/${islandId}/join/questions/create`, {
    requestJsonData,
  })

/** Asks to join; the invite code that the user came with travels along. */
export const requestIslandJoin = (
  fields: InIsland & { reason?: string; resourceJson?: string; requestJsonData?: string },
  options?: RequestOptions,
) =>
  apiClient.post<Replies['/island/v4/islands/{islandId}/join']>(
    path`/island/v4/islands/${fields.islandId}/join`,
    { ...fields, inviteCode: savedSettings.getIslandInviteCode(fields.islandId) },
    options,
  )

/** `status` is 1 to accept, -1 to refuse. */
export const handleJoinApply = ({ islandId, ...fields }: InIsland & { applyId: Id; status: 1 | -1 }) =>
  apiClient.post<{ joinApply: JoinApply }>(
    path`/island/v3/islands/${islandId}/apply/${fields.applyId}/handle`,
    fields,
  )
