/*
 * Wraps the service calls behind a season's guide: which seasons there are, the tasks of one of
 * them, a single task, and marking a task as finished. Each goes out as a post through apiRequest
 * and is typed by what it answers with.
 */
import type { Id } from '@/core/types'
import { WHOLE_LIST } from '../runtime/api'
import { apiRequest } from '../runtime/requests'

/** Any other status is locked. */
export const TASK_STATUS = { READY: 1, FINISHED: 2 } as const

export interface GuideTask {
  id: number
  title: string
  /**
   * A plain number, since values outside of TASK_STATUS are to be expected.
   */
  status: number
  finishCondition?: string
  /** How to get there. */
  description?: string
}

export const listSeason = () =>
  apiRequest.post<{ list: string[] }>('/threekingdom/common/listSeason', {}, WHOLE_LIST)
export const listGuideTask = (season: string) =>
  apiRequest.post<{ list: GuideTask[] }>('/threekingdom/common/task/list', { season }, WHOLE_LIST)
export const getGuideTask = (id: Id) =>
  apiRequest.post<{ task: GuideTask }>(
    '/threekingdom/common/task/get',
    { id },
    { needs: { task: { id: 0 } } },
  )
/** Gives the season's tasks as they are after it. */
export const setGuideTaskFinished = (fields: { taskId: number; season: string }) =>
  apiRequest.post<{ list: GuideTask[] }>('/threekingdom/common/task/setFinished', fields)
