import { POPUP_SET_TYPE } from '@/core/constants'
import { isDesktopClient } from '@/core/utils/environment'
import type { MenuGroup } from '@/widgets/menu-window'

const {
  ACCOUNT,
  ACCOUNT_MANAGE,
  ADVANCED_SETTING,
  ADVICE,
  APPEARANCE_SETTING,
  BLACK_LIST_SETTING,
  GAME_STATUS_SETTING,
  MY_WALLET,
  MYCOLLECTION,
  overlay,
  PRIVACY_SETTING,
  SELF_CENTER,
  SET_NOTICE,
  steamKit,
  VOICE_SETTING,
  WINDOW_SET,
} = POPUP_SET_TYPE

const WINDOWS = { key: WINDOW_SET, title: 'Windows设置', icon: 'window' }
const TOOLS: MenuGroup = {
  title: '特色工具',
  canFold: true,
  items: [
    { key: overlay, title: '屏幕内覆盖(Beta)', icon: 'layers' },
    { key: GAME_STATUS_SETTING, title: '活动状态', icon: 'game' },
    { key: steamKit, title: '主播工具', icon: 'broadcast' },
  ],
}

/** The menu of the settings; signing out follows it. */
export const MENU: MenuGroup[] = [
  { items: [{ key: SELF_CENTER, title: '个人主页', icon: 'home' }] },
  {
    title: '用户设置',
    canFold: true,
    items: [
      { key: ACCOUNT, title: '我的资料', icon: 'account' },
      { key: ACCOUNT_MANAGE, title: '账号管理', icon: 'key' },
      { key: PRIVACY_SETTING, title: '隐私设置', icon: 'shield' },
    ],
  },
  {
    title: '个人中心',
    canFold: true,
    items: [
      { key: MY_WALLET, title: '我的钱包', icon: 'wallet' },
      { key: MYCOLLECTION, title: '我的收藏', icon: 'star' },
      { key: BLACK_LIST_SETTING, title: '黑名单', icon: 'user_x' },
    ],
  },
  {
    title: '软件设置',
    canFold: true,
    items: [
      { key: VOICE_SETTING, title: '语音设置', icon: 'mic' },
      { key: APPEARANCE_SETTING, title: '外观设置', icon: 'palette' },
      { key: SET_NOTICE, title: '通知与音效', icon: 'bell' },
      ...(isDesktopClient ? [WINDOWS] : []),
    ],
  },
  ...(isDesktopClient ? [TOOLS] : []),
  {
    items: [
      { key: ADVANCED_SETTING, title: '高级设置', icon: 'sliders' },
      { key: ADVICE, title: '建议与反馈', icon: 'help' },
    ],
  },
]
