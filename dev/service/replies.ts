import type * as api from '../../app/core/api'
import type { Replies as SharedReplies } from '../../app/core/requests/replies'
import type { GadgetReplies } from './gadgets/replies'

/** What a function of the client gets. */
type ReplyTo<Name extends keyof typeof api> = (typeof api)[Name] extends (
  ...given: never
) => Promise<infer Reply>
  ? Reply
  : never

/** What the service answers, by the address: each reply has the type that the client's own function has for it. */
export interface Replies extends SharedReplies, GadgetReplies {
  '/account/bindThirdAccountStatus': ReplyTo<'getBindThirdAccountStatus'>
  '/account/bindBilibili': ReplyTo<'bindBilibili'>
  '/account/bindBilibili/confirmBindUPowerWallet': ReplyTo<'confirmBindUPowerWallet'>
  '/steam/api/sync/wishlist': ReplyTo<'syncSteamWishlist'>
  '/user/identity/info': ReplyTo<'getUserIdentityInfo'>

  '/bot/info': ReplyTo<'getBotInfo'>
  '/bot/invite/info': ReplyTo<'getBotInviteInfo'>

  '/island/v5/islands/channels': ReplyTo<'getIslandChannels'>
  '/island/v5/channels/info': ReplyTo<'getChannelDetail'>
  '/island/v4/islands/{islandId}/channels/create': ReplyTo<'createChannel'>
  '/island/v4/islands/{islandId}/channels/{channelId}/update': ReplyTo<'updateChannel'>
  '/island/v4/channels/copy': ReplyTo<'copyChannel'>
  '/island/v4/channels/{channelId}/voice/password': ReplyTo<'getVoicePassword'>
  '/island/v3/islands/{islandId}/groups/create': ReplyTo<'createChannelGroup'>
  '/island/v3/islands/{islandId}/channels/{channelId}/permissions': ReplyTo<'getChannelPermissions'>
  '/island/v3/islands/{islandId}/channels/{channelId}/permissions/create': ReplyTo<'createChannelPermission'>
  '/island/v3/islands/{islandId}/channels/{channelId}/permissions/{overwriteId}/update': ReplyTo<'updateChannelPermission'>
  '/island/v3/islands/{islandId}/channels/{channelId}/permissions/{overwriteId}/delete': ReplyTo<'deleteChannelPermission'>

  '/message/conversationId': ReplyTo<'fetchConversationId'>
  '/message/v2/conversations': ReplyTo<'getConversations'>
  '/message/v2/messages': ReplyTo<'getChatMessages'>
  '/island/v4/chat/setting/list': ReplyTo<'getIslandChatSettingList'>
  '/account/chat/setting/list': ReplyTo<'getAccountChatSettingList'>

  '/islandArticle/article/{articleId}/comment/publish': ReplyTo<'publishComment'>
  '/islandArticle/article/{articleId}/comment/list/web': ReplyTo<'getCommentList'>
  '/islandArticle/article/{articleId}/comment/hot/list': ReplyTo<'getHotCommentList'>
  '/islandArticle/comment/{commentId}': ReplyTo<'getCommentDetail'>
  '/islandArticle/comment/{commentId}/reply/publish': ReplyTo<'publishReply'>
  '/islandArticle/comment/{commentId}/reply/list': ReplyTo<'getReplyList'>
  '/islandArticle/comment/{commentId}/reply/list/web': ReplyTo<'getReplyListByPage'>

  '/api/checkUpgrade': ReplyTo<'checkUpgrade'>
  '/api/getMqttApplyToken': ReplyTo<'getMqttApplyToken'>
  '/kivo/advert/detail': ReplyTo<'getAdvertDetail'>
  '/user/guide/tips': ReplyTo<'getUserGuideTips'>
  '/g/v1/im/config': ReplyTo<'getImConfig'>

  '/islandExpression/{islandId}/all/expressions': ReplyTo<'getIslandExpressions'>
  '/islandExpression/listJoined': ReplyTo<'getJoinedIslandExpressions'>
  '/island/v3/islands/{islandId}/expressions/create': ReplyTo<'createIslandExpression'>
  '/islandExpression/user/all/expressions': ReplyTo<'getUserExpressions'>
  '/islandExpression/user/expression/add': ReplyTo<'addUserExpression'>

  '/island/v2/gadgets': ReplyTo<'getIslandGadgets'>
  '/island/gadgetListV2': ReplyTo<'getGadgetListV2'>
  '/island/getGadgetEndpoint': ReplyTo<'getGadgetEndpoint'>

  '/pc/games/library': ReplyTo<'fetchGameLibrary'>
  '/pc/games/already/list': ReplyTo<'getAlreadyIncludedGames'>
  '/gamelib/platform/types': ReplyTo<'getGamePlatformTypes'>
  '/gamelib/list': ReplyTo<'getGameLibList'>
  '/gamelib/search': ReplyTo<'searchGameLib'>

  '/pay/gifts': ReplyTo<'getGifts'>
  '/island/v4/business/user/gifts/list': ReplyTo<'getUserGiftsList'>
  '/island/v4/business/receiver/gifts': ReplyTo<'getReceivedGifts'>
  '/island/v4/business/target/gifts': ReplyTo<'getTargetGifts'>

  '/g/v1/island/user/submit/invite/code': ReplyTo<'submitInviteCode'>
  '/g/v1/island/invite/history/list': ReplyTo<'getInviteHistoryList'>
  '/g/v1/island/invite/history/export': ReplyTo<'exportInviteHistory'>

  '/island/v4/islands/create': ReplyTo<'createIsland'>
  '/island/v4/islands/moulds': ReplyTo<'getIslandMoulds'>
  '/island/v4/islands/{islandId}/update': ReplyTo<'updateIsland'>
  '/island/infoByGNo': ReplyTo<'getIslandInfoByGNo'>
  '/island/v3/user/@me/islands': ReplyTo<'getMyIslands'>
  '/island/v4/user/@me/islands/administrator': ReplyTo<'getMyAdministeredIslands'>
  '/island/v3/user/@me/islands/sync-red-point': ReplyTo<'syncIslandRedPoint'>
  '/island/speak/rule': ReplyTo<'getSpeakRule'>
  '/island/islandRecommend': ReplyTo<'getIslandRecommend'>
  '/island/v3/web/islands/discovery': ReplyTo<'getDiscoveryIslands'>
  '/island/v3/web/islands/discovery/search': ReplyTo<'searchDiscoveryIslands'>
  '/g/v1/island/function/white': ReplyTo<'getIslandFunctionWhitelist'>

  '/island/v4/islands/{islandId}/join/config/web': ReplyTo<'getJoinConfigWeb'>
  '/island/v4/islands/{islandId}/join/config/all': ReplyTo<'getAllJoinConfig'>
  '/island/v4/islands/{islandId}/join/questions': ReplyTo<'getJoinQuestions'>
  '/island/v4/islands/{islandId}/join/questions/create': ReplyTo<'createJoinQuestions'>
  '/island/v3/islands/{islandId}/apply/{applyId}/handle': ReplyTo<'handleJoinApply'>

  '/api/link/parse': ReplyTo<'parseLink'>

  '/poap/queryAllPoapList': ReplyTo<'queryAllPoapList'>
  '/poap/queryOneselfPoapList': ReplyTo<'queryOneselfPoapList'>
  '/poap/queryPoapDetail': ReplyTo<'queryPoapDetail'>
  '/poap/queryPoapDetailHasUser': ReplyTo<'queryPoapDetailHasUser'>
  '/poap/queryPoapServices': ReplyTo<'queryPoapServices'>
  '/poap/queryUserWallet': ReplyTo<'queryUserWallet'>
  '/poap/getPoapMintRecords': ReplyTo<'getPoapMintRecords'>
  '/poap/queryPoapDetailCandidateUsers': ReplyTo<'queryPoapDetailCandidateUsers'>
  '/poap/getMembersPoapCandidate': ReplyTo<'getMembersPoapCandidate'>
  '/poap/getIsOpenAirByChannelId': ReplyTo<'getIsOpenAirByChannelId'>

  '/island/v3/islands/{islandId}/members': ReplyTo<'queryIslandMembers'>
  '/island/v3/islands/{islandId}/members/{userId}': ReplyTo<'getIslandMember'>
  '/island/v3/islands/{islandId}/users/base-info': ReplyTo<'getIslandUsersBaseInfo'>
  '/island/updateMemberInfo': ReplyTo<'updateMemberInfo'>
  '/island/v3/islands/{islandId}/members/{userId}/update/nickname': ReplyTo<'updateMemberNickname'>
  '/g/v1/island/web/members/by/role': ReplyTo<'listIslandMembersByRole'>

  '/island/v{ver}/channels/{channelId}/messages/send': ReplyTo<'sendChannelMessage'>
  '/island/v3/channels/{channelId}/messages': ReplyTo<'getChannelMessages'>
  '/island/v4/channels/{channelId}/messages/tops/content': ReplyTo<'getTopMessagesContent'>
  '/island/v4/channels/{channelId}/messages/tops': ReplyTo<'getTopMessages'>

  '/island/v4/islands/{islandId}/punish/notice/channel': ReplyTo<'getPunishNoticeChannel'>
  '/island/banned-user-count': ReplyTo<'getBannedUserCount'>
  'GET /administrator/action/type': ReplyTo<'getAdminActionTypes'>
  '/administrator/action/list': ReplyTo<'getAdminActionList'>
  '/administrator/action/manager/list': ReplyTo<'getAdminActionManagerList'>
  'GET /complaint/types': ReplyTo<'getComplaintTypes'>
  '/complaint/pre': ReplyTo<'getComplaintPre'>
  '/g/v1/island/punishment/member/search': ReplyTo<'searchPunishmentMembers'>

  '/island/v4/channels/{channelId}/users/notify/setting': ReplyTo<'getChannelNotifySetting'>
  '/island/v4/users/notify/setting/info': ReplyTo<'getUserNotifySettingInfo'>
  '/island/v4/users/notify/setting/list': ReplyTo<'getUserNotifySettingList'>
  '/animalCrossing/notification/status': ReplyTo<'getAnimalCrossingNotificationStatus'>
  '/animalCrossing/notification/list': ReplyTo<'getAnimalCrossingNotificationList'>
  '/island/v4/members/join/apply': ReplyTo<'getMemberJoinApplies'>
  '/island/v4/users/@me/join/apply/unread/count': ReplyTo<'getMyJoinApplyUnreadCount'>

  '/island/resource/template/list': ReplyTo<'getTemplateList'>
  '/island/resource/template/pre': ReplyTo<'getPresetTemplates'>
  '/island/resource/template/info': ReplyTo<'getTemplateInfo'>
  '/page/template/{islandId}/genByTable': ReplyTo<'genTemplateByTable'>
  '/page/template/{islandId}/preview': ReplyTo<'previewTemplate'>
  '/page/info/{islandId}': ReplyTo<'getPageInfo'>
  '/page/template/{islandId}/index': ReplyTo<'getIslandIndexTemplate'>
  '/page/template/{islandId}/preview/index': ReplyTo<'previewTemplateIndex'>
  '/page/template/official/official_island_index': ReplyTo<'getOfficialIslandIndexTemplate'>
  '/island/v4/{islandId}/homePage/list': ReplyTo<'getIslandHomePageList'>

  '/pay/user/account': ReplyTo<'getUserAccount'>
  '/pay/withdraw/info': ReplyTo<'getWithdrawInfo'>
  '/pay/withdraw': ReplyTo<'withdraw'>
  '/pay/recharge/base-info': ReplyTo<'getRechargeBaseInfo'>
  '/pay/recharge/order': ReplyTo<'createRechargeOrder'>
  '/pay/recharge/order/query': ReplyTo<'queryRechargeOrder'>
  '/pay/account/bill/page': ReplyTo<'getBillPage'>
  '/island/v4/business/island/is/white': ReplyTo<'isBusinessIslandWhite'>
  '/pay/island/account': ReplyTo<'getIslandAccount'>
  '/pay/transfer/island-transfer': ReplyTo<'transferIslandIncome'>
  '/island/v4/business/island/share/ratio/list': ReplyTo<'getShareRatioList'>

  '/island/v4/channels/{channelId}/articles': ReplyTo<'getChannelArticles'>
  '/island/v4/channels/{channelId}/res/articles': ReplyTo<'getResourceChannelArticles'>
  '/island/v3/channels/{channelId}/articles/tops': ReplyTo<'getChannelTopArticles'>
  '/island/v3/users/{userId}/articles': ReplyTo<'getUserArticles'>
  '/island/v3/articles/{articleId}': ReplyTo<'getArticleDetail'>
  '/islandArticle/like': ReplyTo<'likeArticle'>
  '/user/article/collections': ReplyTo<'getCollectedArticles'>
  '/g/v1/article/publish': ReplyTo<'publishArticle'>
  '/g/v1/article/img/watermark': ReplyTo<'addImageWatermark'>
  '/g/v1/article/img/crab': ReplyTo<'crabArticleImages'>

  '/island/v3/messages/{messageId}/reactions': ReplyTo<'getReactionMembers'>

  '/island/resource/excel/list': ReplyTo<'getExcelList'>
  '/island/resource/excel/edit': ReplyTo<'editExcel'>
  '/island/resource/img/list': ReplyTo<'getResourceImgList'>
  '/island/resource/action/record': ReplyTo<'getResourceActionRecord'>
  '/island/v4/islands/{islandId}/channel/resources': ReplyTo<'getIslandChannelResources'>
  '/g/v1/article/batch/update': ReplyTo<'batchUpdateArticles'>
  '/g/v1/article/batch/difference/info': ReplyTo<'getBatchDifferenceInfo'>
  '/g/v1/article/res/search/config': ReplyTo<'getResourceSearchConfig'>
  '/g/v1/article/res/table/columns': ReplyTo<'getResourceTableColumns'>
  '/g/v1/article/search/excel/rows': ReplyTo<'searchExcelRows'>
  '/g/v1/article/table/search/ID': ReplyTo<'searchTableById'>

  '/island/v3/islands/{islandId}/roles/max-level-role-member-count': ReplyTo<'getMaxLevelRoleMemberCount'>
  '/island/v3/roles/templates': ReplyTo<'getRoleTemplates'>
  '/island/v3/islands/{islandId}/roles/create': ReplyTo<'createRole'>
  '/island/v3/islands/{islandId}/roles/{roleId}/delete': ReplyTo<'deleteRole'>
  '/island/v3/islands/{islandId}/roles/resort': ReplyTo<'resortRoles'>
  '/island/v3/islands/{islandId}/members/{userId}/roles': ReplyTo<'getIslandMemberRoles'>
  '/island/v4/islands/roles/editMemberExpireTime': ReplyTo<'editMemberRoleExpireTime'>
  '/island/v4/islands/{islandId}/members/roles/check': ReplyTo<'checkMemberRoles'>
  '/islandIdentity/{islandId}/roles/{roleId}/check': ReplyTo<'checkIdentityRole'>

  '/g/v1/island/multi/search': ReplyTo<'multiSearchIsland'>
  '/g/v1/article/search': ReplyTo<'searchArticles'>
  '/g/v1/message/search': ReplyTo<'searchMessages'>
  '/g/v1/article/search/by/title': ReplyTo<'searchArticlesByTitle'>

  'GET /web/createQRCode': ReplyTo<'createQRCode'>
  'GET /web/getTempUserInfoWithScene': ReplyTo<'getTempUserInfoWithScene'>
  '/web/getTempBindInfoWithScene': ReplyTo<'getTempBindInfoWithScene'>
  '/web/login/fetchQQUserInfo': ReplyTo<'fetchQQUserInfo'>
  '/web/login/fetch-bilibili-user-info': ReplyTo<'fetchBilibiliUserInfo'>
  '/web/login/complete-third-party-register': ReplyTo<'completeThirdPartyRegister'>
  '/api/rsa/keys': ReplyTo<'getRsaKeys'>
  '/web/kivo/login-for-staff': ReplyTo<'loginForStaff'>
  '/login/v2': ReplyTo<'loginWithSmsCode'>

  '/island/subscription/packs': ReplyTo<'getSubscriptionPacks'>
  '/island/subscription/channel/info': ReplyTo<'getSubscriptionChannelInfo'>
  '/island/subscription/packs/detail': ReplyTo<'getSubscriptionPackDetail'>
  '/island/subscription/packs/channels': ReplyTo<'getSubscriptionPackChannels'>

  '/g/v1/user/online/state': ReplyTo<'getUserOnlineState'>
  '/g/v1/user/setting/showInfo/query': ReplyTo<'queryShowInfoSetting'>
  '/g/v1/user/played/game/list': ReplyTo<'getPlayedGameList'>

  '/island/v4/voice/tags': ReplyTo<'getVoiceTags'>
  '/island/v4/voice/tag/member': ReplyTo<'getVoiceTagMember'>

  '/island/v4/channels/{channelId}/join': ReplyTo<'requestVoiceChannelJoin'>
  '/api/getVoiceChannelToken': ReplyTo<'getVoiceChannelToken'>
  '/island/channel/recentlyVoiceStatus': ReplyTo<'getRecentlyVoiceStatus'>
  '/island/v4/channels/voice/users': ReplyTo<'getVoiceChannelUsers'>
  '/island/v4/channels/{channelId}/voice/users/{userId}/switch-mic-sort': ReplyTo<'switchVoiceUserMicSort'>
  '/island/v4/channels/{channelId}/voice/apply/mic': ReplyTo<'applyMic'>
}
