/*
 * Answers the yearly review of an account with made-up figures, and a country lookup with a fixed
 * reply. Every account gets the same community totals; one account, found by its name, gets a full
 * record of its own year on top.
 */
import type { AnniversaryRecord } from '../../../app/gadget/annual_review/api'
import { refuse, type Endpoints } from '../http'
import { STATUS } from '../codes'

const DAY = 86_400_000

/** The year of a busy player; the other accounts' years are quiet ones. */
const busy = (origin: string): AnniversaryRecord => ({
  identityId: 1,
  islandName: '云上岛',
  acRegisterDate: new Date(2020, 2, 20, 9).getTime(),
  fishCount: 80,
  bugCount: 61,
  diveFishCount: 22,
  fossilCount: 73,
  artCount: 12,
  diyCount: 402,
  furnitureCount: 1208,
  mileageFurnitureCount: 64,
  albumCount: 95,
  clothCount: 880,
  animalNameList: ['美玲', '小润', '团子', '阿四', '琪琪'],
  countChatMsg: 126,
  countExchangedUser: 18,
  countJoinedRank: 74,
  mostJoinedRankTypeName: '卖大头菜',
  mostRankedNickName: '柚子汽水',
  countMyRank: 21,
  countMyRankJoiner: 180,
  countGratitude: 96,
  theLatestRankTime: new Date(2020, 6, 12, 3, 47).getTime(),
  maxPriceOfJoinedTurnip: 612,
  maxPriceTurnipPublisher: '老K',
  maxPriceOfPublishedTurnip: 587,
  countDesignList: 6,
  designListCoverUrl: `${origin}/picture/photo/${encodeURIComponent('樱花小径')}.png`,
})

export const anniversary: Endpoints = {
  '/ac/anniversary/userAnniversary'({ fields, user, world }) {
    // Users may ask only for their own year. A missing `userId` becomes NaN, which differs from
    // every uid, and is refused too.
    if (Number(fields.userId) !== user.uid) refuse(STATUS.noPermission, '没有权限')
    const isBusy = user.uid === world.accountByName('阿狸不熬夜').uid
    // Spreading `false` adds no keys, so in a quiet year fields such as `fishCount` are absent,
    // not zero. The account's creation date moves along with the clock and always lies 1200 days
    // back.
    return {
      anniversary: {
        uid: user.uid,
        nickName: user.nickName,
        avatarUrl: user.avatarUrl,
        accountCreateTime: Date.now() - 1200 * DAY,
        totalExchange: 182_340,
        totalRankUser: 96_511,
        totalStockPriceUser: 45_870,
        totalStockPrice: 213_904,
        totalDesignListUser: 12_031,
        totalDesignList: 30_775,
        ...(isBusy && busy(world.origin)),
      },
    }
  },
  '/api/fetchIpGeoInfo': { open: () => ({ info: { countryEn: 'China' } }) },
}
