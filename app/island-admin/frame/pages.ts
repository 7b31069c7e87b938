import type { Component } from 'vue'
import { laterComponent as page } from '@/core/page/later'
import { MENU_TYPE } from './menu'

/**
 * The pages of the management window, each of which loads when it is first shown. All get `parentMenu`, and besides
 * what the frame holds and they declare: `identityGroupList`, `permissionList`, `channel`, `data`.
 */
export const PAGES: Partial<Record<number, Component>> = {
  [MENU_TYPE.ISLAND_OVERVIEW_SETTING]: page(() => import('../overview/IslandOverviewSetting.vue')),
  [MENU_TYPE.ISLAND_JOIN_VALIDATION]: page(() => import('../joining/IslandJoinValidation.vue')),
  [MENU_TYPE.ISLAND_PRIVACY_SETTING]: page(() => import('../privacy/IslandPrivacySetting.vue')),
  [MENU_TYPE.ISLAND_PERMISSION_ID_GROUP]: page(() => import('../roles/IslandIdentityPermission.vue')),
  [MENU_TYPE.ISLAND_BUSINESS]: page(() => import('../account/IslandBusiness.vue')),
  [MENU_TYPE.ISLAND_GIFTS]: page(() => import('../gifts/IslandGifts.vue')),
  [MENU_TYPE.ISLAND_MANAGE_INVITE]: page(() => import('../invite/IslandManageInvite.vue')),
  [MENU_TYPE.ISLNAD_MANAGE_EMOJI]: page(() => import('../emoji/IslandManageEmoji.vue')),
  [MENU_TYPE.ISLAND_DIGITAL_MEDAL]: page(() => import('../medals/IslandDigitalMedal.vue')),
  [MENU_TYPE.ISLAND_MANAGE_MEMBER]: page(() => import('../moderation/IslandManageMember.vue')),
  [MENU_TYPE.ISLAND_MANAGE_LOGGER]: page(() => import('../moderation/IslandManageLogger.vue')),
  [MENU_TYPE.ISLAND_SEND_LIMIT]: page(() => import('../speaking/IslandSendLimit.vue')),
  [MENU_TYPE.ISLAND_REMOVE_MEMBER]: page(() => import('../moderation/IslandRemoveMember.vue')),

  [MENU_TYPE.GROUP_OVERVIEW_SETTING]: page(() => import('../channels/GroupOverviewSetting.vue')),
  [MENU_TYPE.CHANNEL_OVERVIEW_SETTING]: page(() => import('../channels/ChannelOverviewSetting.vue')),
  [MENU_TYPE.CHANNEL_SHORTCUT_PERMISSION]: page(() => import('../channels/ChannelShortcutPermission.vue')),
}
