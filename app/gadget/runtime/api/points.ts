import type { Id, PointsBase } from '@/core/types'
import { apiRequest } from '../requests'

export const getPointsBaseInfo = (fields: { islandId: Id }) =>
  apiRequest.post<PointsBase>('/kivo/points/base-info', fields)
