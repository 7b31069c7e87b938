import { defineAsyncComponent, type Component } from 'vue'
import { POPUP_SET_TYPE } from '@/core/constants'

export interface SettingsPage {
  component: Component
  /** The heading of the page; one that has a heading of its own gives none. */
  title?: string
}

const page = (title: string | undefined, load: () => Promise<{ default: Component }>): SettingsPage => ({
  title,
  component: defineAsyncComponent(load),
})

/** The pages of the settings, each of which loads when it is first shown. */
export const PAGES: Partial<Record<number, SettingsPage>> = {
  [POPUP_SET_TYPE.ACCOUNT_MANAGE]: page('账号管理', () => import('../bindings/AccountManage.vue')),
  [POPUP_SET_TYPE.MY_WALLET]: page(undefined, () => import('../wallet/MyWallet.vue')),
  [POPUP_SET_TYPE.APPEARANCE_SETTING]: page('外观设置', () => import('../appearance/AppearanceSetting.vue')),
  [POPUP_SET_TYPE.SET_NOTICE]: page('通知与音效', () => import('../appearance/NoticeSetting.vue')),
  [POPUP_SET_TYPE.WINDOW_SET]: page('Windows设置', () => import('../desktop/WindowsSetting.vue')),
}
