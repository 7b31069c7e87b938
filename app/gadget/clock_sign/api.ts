import type { RequestOptions } from '@/core/requests/http'
import { newRow, once, removal } from '@/core/requests/outcome'
import type { Flag, Id, UserBrief } from '@/core/types'
import { isOwn, QUIET, type Cursor, type CursorPage } from '../runtime/api'
import { apiRequest, path } from '../runtime/requests'

export const CLOCK_IN_TASK_TYPE = {
  /** Each member clocks in once between two times. */
  SINGLE: 1,
  /** Each member clocks in once a day. */
  DAILY: 2,
} as const
export const CLOCK_IN_LIST_SCOPE = { ALL: 1, MINE: 2 } as const
/** Whom a list of clock-ins names. */
export const CLOCK_IN_LOG_MODE = {
  CLOCKED: 1,
  NOT_CLOCKED: 2,
  /** By their days in a row. */
  CONSECUTIVE: 3,
  /** By how often they have clocked in. */
  TOTAL: 4,
} as const

/** Times are in milliseconds; a daily task begins and ends with the starts of its first and its last date. */
export interface ClockInTask extends UserBrief {
  id: number
  islandId: number
  title: string
  content: string
  /** JSON text of a list of addresses. */
  resourceJson?: string | null
  type: number
  startTime: number
  endTime: number
  clockedCount: number
  hasClocked?: Flag
  /** Of the viewer, for daily tasks: days in a row, place among today's, and times. */
  continuousCount?: number
  rank?: number
  clockInLogs?: number[] | null
}

export interface ClockInLog extends UserBrief {
  createTime: number
}

/** One member's clock-ins for one task. */
export interface LogDetail extends UserBrief {
  continuousCount: number
  startTime: number
  endTime: number
  clockInLogList?: number[] | null
}

type InIsland = { islandId: Id }
type OfTask = { taskId: Id }

export const getClockInTask = ({ taskId }: OfTask, options?: RequestOptions) =>
  apiRequest.post<{ clockInTask: ClockInTask }>(
    path`/islandGadget/clockin/${taskId}/task`,
    {},
    { ...options, needs: { clockInTask: { id: 0, startTime: 0, endTime: 0 } } },
  )
export const updateClockInTask = ({
  taskId,
  ...fields
}: OfTask & { title: string; content: string; resourceJson: string }) =>
  apiRequest.post(path`/islandGadget/clockin/${taskId}/update`, fields)
export const deleteClockInTask = /* @__PURE__ */ removal(
  ({ taskId }: InIsland & OfTask, options) =>
    apiRequest.post(path`/islandGadget/clockin/${taskId}/delete`, {}, options),
  (task) => getClockInTask(task, QUIET),
  ({ islandId }) => listClockInTasks({ islandId, type: CLOCK_IN_LIST_SCOPE.ALL }),
)
export const listClockInTasks = ({ islandId, ...fields }: InIsland & Cursor & { type: number }) =>
  apiRequest.post<CursorPage<ClockInTask>>(path`/islandGadget/clockin/${islandId}/taskList`, fields)
export const createClockInTask = /* @__PURE__ */ once(
  ({
    islandId,
    ...fields
  }: InIsland & {
    resourceJson: string
    title: string
    content: string
    type: number
    /** The ids of those who may take part; empty for everybody. */
    memberArrStr: string
    startTime: number
    endTime: number
  }) => apiRequest.post<{ taskId: number }>(path`/islandGadget/clockin/${islandId}/create`, fields),
  ({ islandId, title, content, startTime, endTime }) =>
    newRow({
      async read(size) {
        const own = { islandId, type: CLOCK_IN_LIST_SCOPE.MINE, size }
        return (await listClockInTasks(own)).list.filter(isOwn)
      },
      shown: { title, content, startTime, endTime },
      replyOf: ({ id }) => ({ taskId: id }),
    }),
)
export const clockIn = ({ taskId }: OfTask) =>
  apiRequest.post<{ clockInTask: ClockInTask }>(path`/islandGadget/clockin/${taskId}`)

export const listClockInLogs = ({
  taskId,
  ...fields
}: OfTask & Cursor & { type: Id; startDate?: Id; endDate?: Id; days?: string }) =>
  apiRequest.post<CursorPage<ClockInLog>>(path`/islandGadget/clockin/${taskId}/log/detail`, fields)
export const getUserClockInLog = ({ taskId, userId }: OfTask & { userId: Id }) =>
  apiRequest.post<{ logDetail: LogDetail }>(
    path`/islandGadget/clockin/${taskId}/user/${userId}/log/detail`,
    {},
    { needs: { logDetail: { startTime: 0, endTime: 0 } } },
  )

/** Who may create tasks, as the island's owner has named them. */
export const listCreatePermissions = ({ islandId }: InIsland) =>
  apiRequest.post<CursorPage<UserBrief>>(path`/islandGadget/clockin/${islandId}/permissions`)
export const hasCreatePermission = ({ islandId }: InIsland) =>
  apiRequest.post<{ hasPermission: Flag }>(path`/islandGadget/clockin/${islandId}/hasPermission`)
export const removeCreatePermission = ({ islandId, userId }: InIsland & { userId: Id }) =>
  apiRequest.post(path`/islandGadget/clockin/${islandId}/permission/remove`, { userId })
export const addCreatePermission = ({ islandId, userId }: InIsland & { userId: Id }) =>
  apiRequest.post(path`/islandGadget/clockin/${islandId}/permission/add`, { userId })
