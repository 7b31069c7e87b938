import { POPUP_AUTH_TYPE } from '@/core/constants'
import { authPermission, PERMISSION } from '@/core/permission'
import type { MenuGroup, MenuItem } from '@/widgets/menu-window'

/** The entries of the management window. */
export const MENU_TYPE = {
  ISLAND_OVERVIEW_SETTING: 1,
  ISLAND_PERMISSION_ID_GROUP: 2,
  GROUP_OVERVIEW_SETTING: 3,
  CHANNEL_OVERVIEW_SETTING: 4,
  CHANNEL_SHORTCUT_PERMISSION: 5,
  CHANNEL_DELETE: 7,
  GROUP_DELETE: 8,
  ISLAND_PRIVACY_SETTING: 9,
  ISLAND_JOIN_VALIDATION: 10,
  ISLAND_DISMISSAL: 11,
  ISLAND_MANAGE_MEMBER: 12,
  ISLNAD_MANAGE_EMOJI: 13,
  ISLAND_MANAGE_LEVEL: 14,
  ISLAND_MANAGE_INVITE: 15,
  ISLAND_DATA_STATIC: 16,
  ISLAND_MANAGE_LOGGER: 17,
  ISLAND_BUSINESS: 18,
  ISLAND_REMOVE_MEMBER: 19,
  ISLAND_MANAGE_CURRENCY: 21,
  ISLAND_DIGITAL_MEDAL: 22,
  ISLAND_SEND_LIMIT: 23,
  ISLAND_GIFTS: 25,
  ISLAND_CHANNEL_SUBSCRIBE_PACKS: 26,
} as const

const { ADMINISTRATOR, EDIT_CHANNELS, MANAGE_CHANNELS, MANAGE_EMOJIS, MANAGE_MEMBERS, MANAGE_ROLES } =
  PERMISSION

interface Row extends Omit<MenuItem, 'key' | 'act'> {
  type: number
  /** Any one of these rights admits to the row; without a list only the owner sees it. */
  rights?: number[]
}
interface Section {
  title?: string
  rights: number[]
  rows: Row[]
}

const ADMIN = [ADMINISTRATOR]
const MEMBERS = [ADMINISTRATOR, MANAGE_MEMBERS]
const EMOJIS = [ADMINISTRATOR, MANAGE_EMOJIS]
const CHANNELS = [ADMINISTRATOR, MANAGE_CHANNELS]

const ISLAND_SECTIONS: Section[] = [
  {
    title: '基础设置',
    rights: [...MEMBERS, MANAGE_ROLES],
    rows: [
      { type: MENU_TYPE.ISLAND_OVERVIEW_SETTING, title: '编辑资料', icon: 'island', rights: ADMIN },
      { type: MENU_TYPE.ISLAND_JOIN_VALIDATION, title: '加群验证', icon: 'user_check', rights: MEMBERS },
      { type: MENU_TYPE.ISLAND_PRIVACY_SETTING, title: '隐私设置', icon: 'shield', rights: ADMIN },
      {
        type: MENU_TYPE.ISLAND_PERMISSION_ID_GROUP,
        title: '权限与身份组',
        icon: 'role',
        rights: [ADMINISTRATOR, MANAGE_ROLES],
      },
    ],
  },
  {
    title: '收入中心',
    rights: EMOJIS,
    rows: [
      { type: MENU_TYPE.ISLAND_BUSINESS, title: '群账户', icon: 'wallet', rights: ADMIN },
      { type: MENU_TYPE.ISLAND_CHANNEL_SUBSCRIBE_PACKS, title: '频道订阅包', icon: 'ticket' },
      { type: MENU_TYPE.ISLAND_GIFTS, title: '赠礼服务', icon: 'gift', rights: ADMIN },
    ],
  },
  {
    title: '运营中心',
    rights: EMOJIS,
    rows: [
      { type: MENU_TYPE.ISLAND_MANAGE_CURRENCY, title: '积分系统', icon: 'coins', rights: ADMIN },
      { type: MENU_TYPE.ISLAND_MANAGE_LEVEL, title: '等级系统', icon: 'level', rights: ADMIN },
      { type: MENU_TYPE.ISLAND_MANAGE_INVITE, title: '邀请系统', icon: 'invite', rights: ADMIN },
      { type: MENU_TYPE.ISLNAD_MANAGE_EMOJI, title: '表情包管理', icon: 'emoji', rights: EMOJIS },
      { type: MENU_TYPE.ISLAND_DIGITAL_MEDAL, title: '数字勋章', icon: 'medal', rights: ADMIN },
    ],
  },
  {
    title: '成员管理',
    rights: MEMBERS,
    rows: [
      { type: MENU_TYPE.ISLAND_MANAGE_MEMBER, title: '封禁管理', icon: 'ban', rights: MEMBERS },
      { type: MENU_TYPE.ISLAND_MANAGE_LOGGER, title: '管理日志', icon: 'log', rights: ADMIN },
      { type: MENU_TYPE.ISLAND_SEND_LIMIT, title: '发言限制', icon: 'message', rights: ADMIN },
      { type: MENU_TYPE.ISLAND_REMOVE_MEMBER, title: '批量移出用户', icon: 'user_x', rights: ADMIN },
    ],
  },
  {
    title: '其他',
    rights: MEMBERS,
    rows: [
      { type: MENU_TYPE.ISLAND_DATA_STATIC, title: '数据统计', icon: 'chart', rights: ADMIN },
      { type: MENU_TYPE.ISLAND_DISMISSAL, title: '解散', icon: 'exit', isDanger: true },
    ],
  },
]

const SECTIONS: Partial<Record<number, Section[]>> = {
  [POPUP_AUTH_TYPE.ISLAND]: ISLAND_SECTIONS,
  [POPUP_AUTH_TYPE.GROUP]: [
    {
      rights: CHANNELS,
      rows: [
        { type: MENU_TYPE.GROUP_OVERVIEW_SETTING, title: '概况设置', icon: 'setting', rights: CHANNELS },
        {
          type: MENU_TYPE.GROUP_DELETE,
          title: '删除分组',
          icon: 'delete',
          isDanger: true,
          rights: CHANNELS,
        },
      ],
    },
  ],
  [POPUP_AUTH_TYPE.CHANNEL]: [
    {
      rights: [...CHANNELS, MANAGE_ROLES, EDIT_CHANNELS],
      rows: [
        {
          type: MENU_TYPE.CHANNEL_OVERVIEW_SETTING,
          title: '概况设置',
          icon: 'setting',
          rights: [...CHANNELS, EDIT_CHANNELS],
        },
        {
          type: MENU_TYPE.CHANNEL_SHORTCUT_PERMISSION,
          title: '权限设置',
          icon: 'role',
          rights: [...CHANNELS, MANAGE_ROLES, EDIT_CHANNELS],
        },
        {
          type: MENU_TYPE.CHANNEL_DELETE,
          title: '删除频道',
          icon: 'delete',
          isDanger: true,
          rights: CHANNELS,
        },
      ],
    },
  ],
}

/** What the user may manage, of an island, a group or a channel (a `POPUP_AUTH_TYPE`). */
export function managementMenu(
  type: number,
  viewer: { permission?: string; isOwner: boolean; hasBusiness: boolean },
): MenuGroup[] {
  const holds = (rights: number[]) => Boolean(authPermission.checkListFunOr(viewer.permission, rights))
  return (SECTIONS[type] ?? [])
    .filter(({ rights }) => holds(rights))
    .map(({ title, rows }) => ({
      title,
      items: rows
        .filter(({ rights, type: row }) => {
          if (row === MENU_TYPE.ISLAND_BUSINESS && !viewer.hasBusiness) return false
          return rights ? holds(rights) : viewer.isOwner
        })
        .map(({ rights: _rights, type: key, ...item }) => ({ key, ...item })),
    }))
}
