import type { Id } from '@/core/types'
import { apiRequest } from '../runtime/requests'

type Time = number | string

/** What the service has counted for a user; any figure may be missing. */
export interface AnniversaryRecord {
  uid?: number
  nickName?: string
  avatarUrl?: string
  /** The badge of the user's part in the community; 0 for none. */
  identityId?: number
  accountCreateTime?: Time
  acRegisterDate?: Time
  islandName?: string
  fishCount?: number
  bugCount?: number
  diveFishCount?: number
  fossilCount?: number
  artCount?: number
  diyCount?: number
  furnitureCount?: number
  mileageFurnitureCount?: number
  albumCount?: number
  clothCount?: number
  animalNameList?: string[] | null
  totalExchange?: number
  countChatMsg?: number
  countExchangedUser?: number
  countJoinedRank?: number
  mostJoinedRankTypeName?: string
  mostRankedNickName?: string
  countMyRank?: number
  totalRankUser?: number
  countMyRankJoiner?: number
  countGratitude?: number
  theLatestRankTime?: Time
  theLatestJoinedTime?: Time
  totalStockPrice?: number
  totalStockPriceUser?: number
  maxPriceOfJoinedTurnip?: number
  maxPriceTurnipPublisher?: string
  maxPriceOfPublishedTurnip?: number
  countDesignList?: number
  designListCoverUrl?: string
  totalDesignListUser?: number
  totalDesignList?: number
}

export const fetchUserAnniversary = (fields: { userId: Id }) =>
  apiRequest.post<{ anniversary: AnniversaryRecord }>('/ac/anniversary/userAnniversary', fields, {
    needs: { anniversary: {} },
  })
export const fetchIpGeoInfo = () => apiRequest.post<{ info?: { countryEn?: string } }>('/api/fetchIpGeoInfo')
