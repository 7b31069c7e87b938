import type * as activity from '../../../app/gadget/activity/api'
import type * as activitySchool from '../../../app/gadget/activity_school/api'
import type * as annualReview from '../../../app/gadget/annual_review/api'
import type * as clockSign from '../../../app/gadget/clock_sign/api'
import type * as cloudAlbum from '../../../app/gadget/cloud_album/api'
import type * as currency from '../../../app/gadget/currency/api'
import type * as designList from '../../../app/gadget/design_list/api'
import type * as friendCard from '../../../app/gadget/friend_card/api'
import type * as genshinMap from '../../../app/gadget/genshin_map/api'
import type * as genshinRecruit from '../../../app/gadget/genshin_recruit/api'
import type * as island from '../../../app/gadget/island/api'
import type * as level from '../../../app/gadget/level/api'
import type * as lottery from '../../../app/gadget/lottery/api'
import type * as mall from '../../../app/gadget/mall/api'
import type * as nftWall from '../../../app/gadget/nft_wall/api'
import type * as games from '../../../app/gadget/runtime/api/games'
import type * as genshin from '../../../app/gadget/runtime/api/genshin'
import type * as handbook from '../../../app/gadget/runtime/api/handbook'
import type * as identity from '../../../app/gadget/runtime/api/identity'
import type * as islands from '../../../app/gadget/runtime/api/islands'
import type * as posts from '../../../app/gadget/runtime/api/posts'
import type * as users from '../../../app/gadget/runtime/api/users'
import type * as board from '../../../app/gadget/shared/handbook/board'
import type * as comparison from '../../../app/gadget/shared/handbook/comparison'
import type * as threeKingdomsDeploy from '../../../app/gadget/three_kingdoms_deploy/api'
import type * as threeKingdomsGuide from '../../../app/gadget/three_kingdoms_guide/api'
import type * as vote from '../../../app/gadget/vote/api'

/** What a function of a gadget page gets. */
type To<Api, Name extends keyof Api> = Api[Name] extends (...given: never) => Promise<infer Reply>
  ? Reply
  : never

/** What the service answers gadget pages, by the address: each reply has the type that the page's own function has for it. */
export interface GadgetReplies {
  '/island/activity/list': To<typeof activity, 'listActivities'>
  '/island/activity/info': To<typeof activity, 'getActivityInfo'>
  '/island/activity/create': To<typeof activity, 'createActivity'>
  '/island/activity/joiners': To<typeof activity, 'listActivityJoiners'>
  '/island/activity/reward/spreadsheet': To<typeof activity, 'getActivityRewardSpreadsheet'>
  '/kivo/social-card/cards/view-myself': To<typeof activity, 'getMySocialCard'>

  '/island/v4/activity/colleges/rank': To<typeof activitySchool, 'getCollegeRank'>
  '/island/v4/activity/regions/{regionId}/colleges': To<typeof activitySchool, 'listRegionColleges'>
  '/island/v4/activity/colleges/events': To<typeof activitySchool, 'listCollegeEvents'>

  '/ac/anniversary/userAnniversary': To<typeof annualReview, 'fetchUserAnniversary'>
  '/api/fetchIpGeoInfo': To<typeof annualReview, 'fetchIpGeoInfo'>

  '/islandGadget/clockin/{islandId}/create': To<typeof clockSign, 'createClockInTask'>
  '/islandGadget/clockin/{taskId}/task': To<typeof clockSign, 'getClockInTask'>
  '/islandGadget/clockin/{islandId}/taskList': To<typeof clockSign, 'listClockInTasks'>
  '/islandGadget/clockin/{taskId}': To<typeof clockSign, 'clockIn'>
  '/islandGadget/clockin/{taskId}/log/detail': To<typeof clockSign, 'listClockInLogs'>
  '/islandGadget/clockin/{taskId}/user/{userId}/log/detail': To<typeof clockSign, 'getUserClockInLog'>
  '/islandGadget/clockin/{islandId}/permissions': To<typeof clockSign, 'listCreatePermissions'>
  '/islandGadget/clockin/{islandId}/hasPermission': To<typeof clockSign, 'hasCreatePermission'>

  '/animalCrossing/medias': To<typeof cloudAlbum, 'listMedias'>
  '/animalCrossing/initializeTIDBindingCode': To<typeof cloudAlbum, 'initBindingCode'>
  '/animalCrossing/isSyncT': To<typeof cloudAlbum, 'getSyncState'>

  '/kivo/points/bot/info': To<typeof currency, 'getPointsBotInfo'>
  '/kivo/points/open': To<typeof currency, 'openPointsSystem'>
  '/kivo/points/config/update/basic-config': To<typeof currency, 'updatePointsBasicConfig'>
  '/kivo/points/config/update/sign-in': To<typeof currency, 'updatePointsSignInConfig'>
  '/kivo/points/config/update/invite': To<typeof currency, 'updatePointsInviteConfig'>
  '/kivo/points/config/update/query': To<typeof currency, 'updatePointsQueryConfig'>
  '/kivo/points/account/bill/filter': To<typeof currency, 'listPointsBillFilters'>
  '/kivo/points/island/info': To<typeof currency, 'getPointsIslandInfo'>
  '/kivo/points/island/ranking': To<typeof currency, 'getPointsRanking'>

  '/animalCrossingDesignList/{listId}/info': To<typeof designList, 'getDesignList'>
  '/animalCrossingDesignList/create': To<typeof designList, 'createDesignList'>
  '/animalCrossingDesignList/tags': To<typeof designList, 'listDesignListTags'>
  '/animalCrossingDesignList/squareV2': To<typeof designList, 'listDesignListSquare'>
  '/animalCrossingDesignList/search': To<typeof designList, 'searchDesignLists'>
  '/animalCrossingDesignList/list': To<typeof designList, 'listUserDesignLists'>
  '/animalCrossingDesignList/collectList': To<typeof designList, 'listCollectedDesignLists'>
  '/animalCrossingDesignList/{listId}/listItem': To<typeof designList, 'listDesignListItems'>
  '/animalCrossingDesignList/searchItem': To<typeof designList, 'searchDesignListItems'>

  '/kivo/social-card/config/edit': To<typeof friendCard, 'editSocialCardConfig'>
  '/kivo/social-card/config/edit-popularize': To<typeof friendCard, 'editSocialCardPopularize'>
  '/kivo/social-card/config/first-submit-template/info': To<typeof friendCard, 'fetchFirstSubmitTemplate'>
  '/kivo/social-card/feature/statistic': To<typeof friendCard, 'fetchSocialCardStatistic'>
  '/kivo/social-card/cards/audit/next': To<typeof friendCard, 'fetchNextAuditCard'>
  '/kivo/social-card/cards': To<typeof friendCard, 'listSocialCards'>
  '/kivo/social-card/cards/set-time-limited-free': To<typeof friendCard, 'setSocialCardTimeLimitedFree'>
  '/kivo/social-card/cards/set-hidden': To<typeof friendCard, 'setSocialCardHidden'>
  '/kivo/social-card/cards/edit-extra-field/by-matchmaker': To<
    typeof friendCard,
    'editCardExtraFieldByMatchmaker'
  >
  '/kivo/social-card/matchmaker/extra-tag/list': To<typeof friendCard, 'listMatchmakerExtraTags'>
  '/pay/account/social-account/bills': To<typeof friendCard, 'listSocialAccountBills'>

  '/genshinMap/fetchAllMapPointsV2': To<typeof genshinMap, 'fetchAllMapPoints'>
  'GET /genshinItem/listMapPointCategory': To<typeof genshinMap, 'listMapPointCategories'>
  '/genshinMap/userPinnedStatistic': To<typeof genshinMap, 'getUserPinnedStatistic'>
  '/genshinMap/listMyPinnedMapPoint': To<typeof genshinMap, 'listMyPinnedMapPoints'>
  '/genshinMap/setMapPointPinned': To<typeof genshinMap, 'setMapPointPinned'>
  '/genshinItem/getItemInfo': To<typeof genshinMap, 'getGenshinItemInfo'>
  '/genshinItem/list': To<typeof genshinMap, 'searchGenshinItems'>

  '/genshinRecruit/list': To<typeof genshinRecruit, 'listGenshinRecruits'>
  '/genshinRecruit/recentlyJoined': To<typeof genshinRecruit, 'getRecentlyJoinedRecruit'>
  '/genshinRecruit/get': To<typeof genshinRecruit, 'getGenshinRecruit'>
  '/genshinRecruit/publish': To<typeof genshinRecruit, 'publishGenshinRecruit'>
  '/genshinRecruit/update': To<typeof genshinRecruit, 'updateGenshinRecruit'>
  '/genshinRecruit/{recruitId}/commentList': To<typeof genshinRecruit, 'listGenshinRecruitComments'>
  '/genshinRecruit/comment': To<typeof genshinRecruit, 'addGenshinRecruitComment'>

  '/island/statisticInfo': To<typeof island, 'getIslandStatistic'>
  '/islandIdentity/{islandId}/members/@me/roles/max': To<typeof island, 'getMyMaxIdentityGroup'>
  'GET /islandIdentity/colors': To<typeof island, 'listIdentityGroupColors'>
  '/island/channel/{channelId}/listGroupByPermission': To<typeof island, 'listChannelPermissionGroups'>
  '/island/channel/info': To<typeof island, 'getIslandChannelInfo'>
  '/island/searchIsland': To<typeof island, 'searchIslands'>
  '/island/v3/islands/{islandId}/blocks': To<typeof island, 'listBlockedIslands'>

  '/island/v3/islands/{islandId}/config/exp/list': To<typeof level, 'listExpConfig'>
  '/island/v2/user/{otherUid}/island/exp/rank': To<typeof level, 'getUserIslandExp'>
  '/island/v2/island/{islandId}/rank/list': To<typeof level, 'listIslandExpRank'>

  '/islandGadget/{islandId}/lotteries': To<typeof lottery, 'listIslandLotteries'>
  '/islandGadget/{islandId}/listIslandLotteryUserJoined': To<typeof lottery, 'listJoinedLotteries'>
  '/island/v4/lotteries/{lotteryId}': To<typeof lottery, 'getLottery'>
  '/island/v4/lotteries/{lotteryId}/join': To<typeof lottery, 'joinLottery'>
  '/island/v4/lotteries/{lotteryId}/user/tickets': To<typeof lottery, 'listMyLotteryTickets'>
  '/island/v4/lotteries/{lotteryId}/tickets/rank': To<typeof lottery, 'listUserTickets'>
  '/island/v4/lotteries/{lotteryId}/tickets/lotteryCountRank': To<typeof lottery, 'listTicketCountRank'>
  '/island/v4/lotteries/{lotteryId}/ranks/{rank}/users': To<typeof lottery, 'listRankWinners'>
  '/g/v1/island/lottery/history/export': To<typeof lottery, 'exportLotteryAwards'>
  '/island/v4/islands/{islandId}/lotteries/create': To<typeof lottery, 'createLottery'>

  '/island/mall/basic-info': To<typeof mall, 'getMallBasicInfo'>
  '/island/mall/goods/list': To<typeof mall, 'listGoods'>
  '/island/mall/goods/info': To<typeof mall, 'getGoodsInfo'>
  '/island/mall/goods/create': To<typeof mall, 'createGoods'>
  '/island/mall/island/order/flow': To<typeof mall, 'listOrderFlow'>
  '/island/mall/island/order/export': To<typeof mall, 'exportIslandOrders'>
  '/island/mall/order/delivery': To<typeof mall, 'deliverOrder'>

  '/island/v1/nft/info': To<typeof nftWall, 'getNftInfo'>
  '/chain/nft/plats': To<typeof nftWall, 'listNftPlatforms'>
  '/island/v1/nft/properties': To<typeof nftWall, 'listNftProperties'>
  '/island/v1/nft/like/list': To<typeof nftWall, 'listNftLikes'>
  '/island/v1/nft/project/list': To<typeof nftWall, 'listNftProjects'>
  '/island/v1/nft/search': To<typeof nftWall, 'searchNfts'>

  '/animalCrossingItem/userPageStatistic': To<typeof games, 'getUserPageStatistic'>
  '/animalCrossing/user/{userId}/animalHave': To<typeof games, 'listUserVillagers'>
  '/islandGadget/card/game/list': To<typeof games, 'listGameCardTypes'>
  '/islandGadget/card/user/{userId}/list': To<typeof games, 'listUserGameCards'>

  '/genshin/label/list': To<typeof genshin, 'getGenshinLabelList'>
  '/genshin/label/recently': To<typeof genshin, 'getGenshinRecentLabels'>
  '/genshinItem/listV2': To<typeof genshin, 'getGenshinItemList'>
  '/genshin/userInfo': To<typeof genshin, 'getGenshinUserInfo'>

  '/animalCrossing/handbook/fish/v2': To<typeof handbook, 'listHandbookFish'>
  '/animalCrossing/handbook/bug/v2': To<typeof handbook, 'listHandbookBugs'>
  '/animalCrossing/handbook/diveFish': To<typeof handbook, 'listHandbookDiveFish'>
  '/animalCrossing/handbook/setEntityCollected': To<typeof handbook, 'setHandbookEntityCollected'>
  '/animalCrossingItem/list': To<typeof handbook, 'listHandbookItems'>
  '/animalCrossingItem/listV2': To<typeof handbook, 'listHandbookItemsV2'>
  '/animalCrossingItem/exchangeInfoFilter': To<typeof handbook, 'getExchangeInfoFilter'>
  '/animalCrossingItem/getSubType': To<typeof handbook, 'getItemSubTypes'>
  '/animalCrossingItem/filterConfig': To<typeof handbook, 'getItemFilterConfig'>
  '/animalCrossingItem/info': To<typeof handbook, 'getHandbookItemInfo'>
  '/animalCrossingItem/itemDiyStylesByNameV2': To<typeof handbook, 'listItemDiyStylesByName'>
  '/animalCrossingItem/listItemHaveUser': To<typeof handbook, 'listItemHaveUsers'>
  '/animalCrossingItem/listItemWantUser': To<typeof handbook, 'listItemWantUsers'>
  '/animalCrossingItem/u/{otherUid}/items': To<typeof handbook, 'listUserHandbookItems'>
  '/animalCrossingItem/listItem4CanExchangeIDontHave': To<typeof handbook, 'listItemsCanExchangeIDontHave'>
  '/animalCrossingItem/listItem4WantIHave': To<typeof handbook, 'listItemsWantIHave'>
  '/animalCrossing/animal/listV2': To<typeof handbook, 'listVillagers'>
  '/animalCrossing/animal/{animalId}': To<typeof handbook, 'getVillager'>
  '/animalCrossing/animal/{animalId}/like': To<typeof handbook, 'likeVillager'>
  '/animalCrossing/exchange/newestAnimalMoving': To<typeof handbook, 'listNewestVillagerMoves'>

  '/islandIdentity/{islandId}/members': To<typeof identity, 'listIdentityMembers'>
  '/islandIdentity/{islandId}/roles': To<typeof identity, 'listIdentityRoles'>

  '/island/v4/channels/{channelId}': To<typeof islands, 'getChannelInfo'>
  '/island/v3/islands/{islandId}/channels': To<typeof islands, 'listIslandChannels'>
  '/islandIdentity/{islandId}/members/{userId}/roles': To<typeof islands, 'getMemberRoles'>
  '/island/join': To<typeof islands, 'applyToJoinIsland'>
  '/island/v2/island/{islandId}/config/rank/list': To<typeof islands, 'listLevels'>
  '/island/v3/islands/{islandId}/system/exp/isOpen': To<typeof islands, 'isExpSystemOpen'>
  '/island/forward': To<typeof islands, 'forwardToIsland'>

  '/animalCrossing/posts': To<typeof posts, 'listIslandPosts'>
  '/animalCrossing/user/{userId}/posts': To<typeof posts, 'listUserPosts'>
  'GET /animalCrossing/post/{postId}': To<typeof posts, 'getPost'>
  '/animalCrossing/post': To<typeof posts, 'createPost'>
  '/animalCrossing/comments': To<typeof posts, 'listComments'>
  '/animalCrossing/comment/{commentId}': To<typeof posts, 'getComment'>
  '/animalCrossing/comment': To<typeof posts, 'addComment'>
  '/animalCrossing/post/spring/festival/rank': To<typeof posts, 'getSpringFestivalRank'>

  '/animalCrossing/checkEditorRole': To<typeof users, 'checkEditorRole'>
  '/animalCrossing/user/{uid}/follows': To<typeof users, 'listFollows'>
  '/animalCrossing/user/{uid}/followers': To<typeof users, 'listFollowers'>
  '/api/getTemporaryWxaQrCode': To<typeof users, 'getMiniProgramQrCode'>

  '/animalCrossing/exchange/newestPost': To<typeof board, 'listNewestExchangePosts'>

  '/animalCrossingItem/exchangeInfo': To<typeof comparison, 'getExchangeInfo'>

  '/threekingdom/common/listGeneral': To<typeof threeKingdomsDeploy, 'listGeneral'>
  '/threekingdom/common/listUserGeneral': To<typeof threeKingdomsDeploy, 'listUserGeneral'>
  '/threekingdom/common/listTactics': To<typeof threeKingdomsDeploy, 'listTactics'>
  '/threekingdom/common/listUserTactics': To<typeof threeKingdomsDeploy, 'listUserTactics'>
  '/threekingdom/common/listWarBook': To<typeof threeKingdomsDeploy, 'listWarBook'>
  '/threekingdom/common/generalInfo': To<typeof threeKingdomsDeploy, 'getGeneralInfo'>
  '/threekingdom/common/tacticsInfo': To<typeof threeKingdomsDeploy, 'getTacticsInfo'>
  '/threekingdom/common/warBookInfoList': To<typeof threeKingdomsDeploy, 'getWarBookInfoList'>
  '/threekingdom/common/listPostRecentlyActedUser': To<
    typeof threeKingdomsDeploy,
    'listPostRecentlyActedUser'
  >
  '/threekingdom/common/userHome': To<typeof threeKingdomsDeploy, 'getUserHome'>
  '/threekingdom/post/list': To<typeof threeKingdomsDeploy, 'listDeployPost'>
  '/threekingdom/post/get': To<typeof threeKingdomsDeploy, 'getDeployPost'>
  '/threekingdom/post/{postId}/replyList': To<typeof threeKingdomsDeploy, 'listDeployReply'>
  '/threekingdom/post/publish': To<typeof threeKingdomsDeploy, 'publishHelpPost' | 'publishReplyPost'>
  '/threekingdom/post/userLastPlan': To<typeof threeKingdomsDeploy, 'getUserLastPlan'>
  '/threekingdom/plan/get': To<typeof threeKingdomsDeploy, 'getPlan'>
  '/threekingdom/plan/save': To<typeof threeKingdomsDeploy, 'savePlan'>
  '/threekingdom/plan/update': To<typeof threeKingdomsDeploy, 'updatePlan'>

  '/threekingdom/common/listSeason': To<typeof threeKingdomsGuide, 'listSeason'>
  '/threekingdom/common/task/list': To<typeof threeKingdomsGuide, 'listGuideTask'>
  '/threekingdom/common/task/get': To<typeof threeKingdomsGuide, 'getGuideTask'>
  '/threekingdom/common/task/setFinished': To<typeof threeKingdomsGuide, 'setGuideTaskFinished'>

  '/island/v4/islands/{islandId}/votes': To<typeof vote, 'listIslandVotes'>
  '/island/v4/islands/{islandId}/votes/user/joined': To<typeof vote, 'listJoinedVotes'>
  '/island/v4/votes/{voteId}': To<typeof vote, 'getVote'>
  '/island/v4/votes/{voteId}/options/{optionId}/users': To<typeof vote, 'listOptionVoters'>
  '/island/v4/islands/{islandId}/votes/create': To<typeof vote, 'createVote'>
}
