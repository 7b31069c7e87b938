import type { Flag, Id } from '@/core/types'
import { WHOLE_LIST } from '../runtime/api'
import { apiRequest, path } from '../runtime/requests'

export interface College {
  islandId: number
  title: string
  coverUrl: string
  /** Its popularity. */
  exp: number
  /** The user supports it. */
  hasHelp?: Flag
}

/** Where the user stands; without a region they support nobody yet. */
export interface CollegeRank {
  region?: number
  exp: number
  collegeRank: number
  /** How much popularity lies between the college and its neighbour. */
  differenceExp: number
  islandId?: number
  islandTitle?: string
  collegeList: College[]
}

export interface CollegeEvent {
  description: string
  exp: number
  obtain: number
  limit: number
}

export const getCollegeRank = () =>
  apiRequest.post<{ collegeRankVO: CollegeRank }>(
    '/island/v4/activity/colleges/rank',
    {},
    { needs: { collegeRankVO: { collegeList: [] } } },
  )
export const listRegionColleges = ({ regionId }: { regionId: Id }) =>
  apiRequest.post<{ list: College[] }>(path`/island/v4/activity/regions/${regionId}/colleges`, {}, WHOLE_LIST)
export const listCollegeEvents = () =>
  apiRequest.post<{ list: CollegeEvent[] }>('/island/v4/activity/colleges/events', {}, WHOLE_LIST)
export const helpCollege = ({ islandId }: { islandId: Id }) =>
  apiRequest.post(path`/island/v4/activity/colleges/${islandId}/help`)
