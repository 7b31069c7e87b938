import type { Replies } from '@/core/requests/replies'
import type { Id } from '@/core/types'
import { apiRequest } from '../requests'

export const getPointsBaseInfo = (fields: { islandId: Id }) =>
  apiRequest.post<Replies['/kivo/points/base-info']>('/kivo/points/base-info', fields)
