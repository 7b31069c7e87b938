import type { Component } from 'vue'
import { POPUP_SET_TYPE } from '@/core/constants'
import { laterComponent } from '@/core/page/later'
import { isDesktopClient } from '@/core/utils/environment'

export interface SettingsPage {
  component: Component
  /** The heading of the page; one that has a heading of its own gives none. */
  title?: string
}

const page = (title: string | undefined, load: () => Promise<{ default: Component }>): SettingsPage => ({
  title,
  component: laterComponent(load),
})

const desktopPages = (): typeof PAGES => ({
  [POPUP_SET_TYPE.WINDOW_SET]: page('Windows设置', () => import('../desktop/WindowsSetting.vue')),
  [POPUP_SET_TYPE.overlay]: page('屏幕内覆盖(Beta)', () => import('../overlay/ZuOverlaySetting.vue')),
  [POPUP_SET_TYPE.GAME_STATUS_SETTING]: page('活动状态', () => import('../games/GamestatusSetting.vue')),
  [POPUP_SET_TYPE.steamKit]: page('主播工具', () => import('../tools/ZuSteamKitSetting.vue')),
})

/** The pages of the settings, each of which loads when it is first shown. */
export const PAGES: Partial<Record<number, SettingsPage>> = {
  [POPUP_SET_TYPE.ACCOUNT]: page('个人资料', () => import('../profile/EditInfo.vue')),
  [POPUP_SET_TYPE.ACCOUNT_MANAGE]: page('账号管理', () => import('../bindings/AccountManage.vue')),
  [POPUP_SET_TYPE.PRIVACY_SETTING]: page('隐私设置', () => import('../privacy/ZuPrivacySetting.vue')),
  [POPUP_SET_TYPE.MY_WALLET]: page(undefined, () => import('../wallet/MyWallet.vue')),
  [POPUP_SET_TYPE.MYCOLLECTION]: page('我的收藏', () => import('../lists/ZuMyCollection.vue')),
  [POPUP_SET_TYPE.BLACK_LIST_SETTING]: page('黑名单', () => import('../lists/ZuBlockListSetting.vue')),
  [POPUP_SET_TYPE.VOICE_SETTING]: page('语音设置', () => import('../voice/VoiceSetting.vue')),
  [POPUP_SET_TYPE.APPEARANCE_SETTING]: page('外观设置', () => import('../appearance/AppearanceSetting.vue')),
  [POPUP_SET_TYPE.SET_NOTICE]: page('通知与音效', () => import('../appearance/NoticeSetting.vue')),
  [POPUP_SET_TYPE.ADVANCED_SETTING]: page('高级设置', () => import('../tools/ZuAdvancedSetting.vue')),
  [POPUP_SET_TYPE.ADVICE]: page('帮助与反馈', () => import('../help/ZuHelpSetting.vue')),
  ...(isDesktopClient && desktopPages()),
  [POPUP_SET_TYPE.DEV_MODE]: page('调试模式', () => import('../tools/DebugSetting.vue')),
}
