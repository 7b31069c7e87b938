/** The vocabulary that the whole interface shares. Hosts live in `settings.ts` and are offered here as well. */
export * from './settings'

/** A table whose values are their own names. */
const names = <const T extends readonly string[]>(...list: T) =>
  Object.freeze(Object.fromEntries(list.map((name) => [name, name]))) as { readonly [K in T[number]]: K }

/** One of a table's values. */
export type ValueOf<T> = T[keyof T]

// Keys of local storage.
export const STORAGE_TOKEN = 'token'
export const STORAGE_UID = 'uid'
export const CLIENT_TYPE = 'CLIENT_TYPE'
export const MARKET_CHANNEL = 'MARKET_CHANNEL'
export const ARTICLE_DRAFT = 'ARTICLE_DRAFT'
export const LOCAL_APP_MESSAGE_SWITCH = 'LOCAL_APP_MESSAGE_SWITCH'
export const STORAGE_ARTICLEID_REPORT_READ = 'STORAGE_ARTICLEID_REPORT_READ'
export const STORAGE_PLAY_ANIMATE_AUDIO = 'STORAGE_PLAY_ANIMATE_AUDIO'
/** Set once the user wants no more questions about new audio devices. */
export const HIDDEN_NEW_AUDIO_DEVICE_TIP = 'hidden_new_audio_device_tip'
export const THEME_SETTING = 'THEME_SETTING'
/** Set while Ctrl+Enter sends, and Enter breaks the line. */
export const SEND_WITH_CTRL = 'sendMsgWithCtrlAndEnter'
export const AUDIO_PROFILE_TYPE = 'AUDIO_PROFILE_TYPE'
export const AUDIO_SCENARIO_TYPE = 'AUDIO_SCENARIO_TYPE'
export const AUDIO_BITRATE = 'AUDIO_BITRATE'
export const WEB_DEV_CONFIG_DATA_KEY = names('IS_MULTI_USER_MODE')

/** A key name that contains this text stands for a mouse button. */
export const MOUSE_KEY_PREFIX = 'Mouse'

const FULL_WIDTH_MARKS = '\u3002\uff1b\uff0c\uff1a\u201c\u201d\uff08\uff09\u3001\uff1f\u300a\u300b'
const URL_HOST_SOURCE = `(?:https?:\\/\\/|www\\.)[^\\u4e00-\\u9fa5${FULL_WIDTH_MARKS}\\\\/\\s'"+&@#%?=~_|!,;<>]+\\.[a-z]{2,24}`
const URL_PATH_SOURCE = `(?:[/:][-A-Za-z0-9+&@#/%?=~_|!:,.;]*[-A-Za-z0-9+&@#/%=~_|])?`

export const EXP_CONST = Object.freeze({
  URL: new RegExp(URL_HOST_SOURCE + URL_PATH_SOURCE, 'gi'),
  URL_HOST: new RegExp(URL_HOST_SOURCE, 'i'),
  CN: new RegExp(`[\\u4e00-\\u9fa5${FULL_WIDTH_MARKS}]`, 'g'),
  VOICE_CHANNEL_PASSWORD: /^[!-~]{0,8}$/,
})

/** A link written in a private message as `[text](address)`. */
export const messageLinkPattern = /\[([^[\]\n]+)\]\(((?:https?|kivolive):\/\/[^\s()]+)\)/gi

// Islands and channels.
export const CHANNEL_TYPE = {
  TEXT: 1,
  VOICE: 2,
  FEEDS: 3,
  ARTICLE: 4,
  LINK: 5,
  RESOURCE: 6,
  GADGET: 7,
  PAY_TEXT: 8,
} as const

export const ISLAND_JOIN_AUTH_TYPE = {
  EVERYBODY_JOIN: 1,
  APPLY_JOIN: 2,
  NOBODY_JOIN: 3,
  INVINE_CODE: 4,
  QUESTION_ANSWER: 5,
  PASS_TEST: 6,
} as const

export const ISLAND_QUESTION_DESC_TYPE = {
  TEXT: '1',
  UPLOAD_IMAGE: '2',
  UPLOAD_VIDEO: '3',
  CAMERA_IMAGE: '4',
  CAMERA_VIDEO: '5',
} as const

export const ISLAND_PUNISH_TYPE = { kick: 0, warning: 1, mute: 2, block: 3 } as const
export const ISLAND_PUNISH_TYPE_DESC = { 0: '移出', 1: '警告', 2: '禁言', 3: '封禁' } as const
export const OVERWRITE_TYPE = { IDENTITY_GROUP: 1, MEMBER: 2 } as const
export const POPUP_AUTH_TYPE = { ISLAND: 1, GROUP: 2, CHANNEL: 3 } as const

export const ISLAND_INFO_HOVER_MODEL = {
  AVATAR: '1',
  TITLE: '2',
  BANNER: '3',
  DEFAULT_JOIN_CHANNEL: '4',
  DESCRIPTION: '5',
  THEME: '6',
  DEFAULT_NOTIFY_SETTING: '7',
  SYSTEM_MESSAGE_CHANNEL: '8',
} as const

export const CHANNEL_SEARCH_TYPES = { ALL: 0, MEMBER: 1, ARTICLE: 2, MESSAGE: 3 } as const
export const INVITE_SWITCH_OP = { OPEN: 1, CLOSE: 2 } as const
export const CODE_TEMPLATE_TYPE = { ARTICLE: 1, ISLAND_HOMEPAGE: 2 } as const

export const POPUP_RESOURCE_MANAGE = {
  DATA_MANAGE: 1,
  PIC_MANAGE: 2,
  TEMP_MANAGE: 3,
  CHANNEL_MANAGE: 4,
  ACTION_RECORD: 5,
  HELP: 6,
  USING_TUTORIALS: 7,
} as const

export const RESOURCE_IMPORT_STATUS = {
  WAITING: 0,
  ACCESS: 100,
  PARSING: 101,
  FAIL: 200,
  SUCCESS: 300,
} as const

export const IDENTITY_GROUP_MANAGE_MEMBER = 1
export const IDENTITY_GROUP_MANAGE_CHANNEL = 2
export const IDENTITY_GROUP_MANAGE_MESSAGE = 4
export const IDENTITY_GROUP_MANAGE_AT_ALL = 8
export const IDENTITY_GROUP_MANAGE_EDIT_GROUP = 16
export const IDENTITY_CHANNEL_READ = 1
export const IDENTITY_CHANNEL_PUB = 2

// Posts, comments and messages.
export const ARTICLE_TYPE = { ARTICLE: 1, IMAGE: 2, LINK: 3 } as const
export const ARTICLE_STATUS = { normal: 1, review: 2, editReview: 3, violation: 4, delete: -1 } as const
export const ARTICLE_CHANNEL_ESSENCE = { NEW: 0, ESSENCE: 1 } as const
export const ARTICLE_CHANNEL_SORT_TYPE = { PUBLISH: 1, COMMENT: 2 } as const
export const ARTICLE_COMMENT_SORT_TYPE = { NEW: 0, OLD: 1 } as const
export const ARTICLE_DISPLAY_MODEL_TYPE = { SIMPLE: 2, COMPLEX: 1 } as const
export const ARTICLE_CREATION_TYPE = { NONE: 0, ORIGINAL: 1, REPRINT: 2 } as const
export const ARTICLE_RESOURCE_TYPE = { IMAGE: 1, BILI_VIDEO: 6 } as const
export const EDITOR_DIALOG_LINK_TYPE = { LINK: 1, CHANNEL: 2 } as const
export const LIKE_TYPE = { ARTICLE: 1, COMMENT: 2, REPLY: 3 } as const
export const POPUP_QUICKVIEW_TYPE = { ARTICLE: 1, COMMENT: 2 } as const
export const REMOVE_POST_TYPE = { ARTICLE: 1, COMMENT: 2, MESSAGE: 3, REPLY: 4 } as const
export const REMOVE_POST_TYPE_DESC = { 1: '删除帖子', 2: '删除回复', 3: '撤回消息', 4: '删除评论' } as const
export const COMPLAINT_TARGET_TYPE = { USER: 1, ARTICLE: 2, COMMENT: 3, MESSAGE: 4, REPLY: 5 } as const

export const REWARD_TARGET_TYPE = {
  CHANNEL_MESSAGE: 1,
  ARTICLE: 2,
  ARTICLE_COMMENT: 3,
  ARTICLE_REPLY: 4,
  VOICE_MEMBER: 5,
} as const

export const DOWNLOAD_STATUS = {
  notEnabled: '1',
  downloading: '2',
  finish: '3',
  notFind: '4',
  violation: '5',
} as const

export const SHARE_TYPE = names('ARTICLE', 'ISLAND', 'CHANNEL', 'GADGET')

// Users, voice and sound.
export const ONLINE_STATUS = { OFFLINE: 0, ONLINE: 1, DND: 2, LEAVE: 3, INVISIBLE: 4 } as const
export const ONLINE_DEVICE = { OFFLINE: 0, PC: 1, APP: 2 } as const
export const GAME_LIB_TYPE = { OFFICIAL: 1, CUSTOM: 2 } as const

export const EDIT_INFO_HOVER_MODEL = {
  HOVER_MODEL_AVATAR: '1',
  HOVER_MODEL_NAME: '2',
  HOVER_MODEL_BGIMAGE: '3',
  HOVER_MODEL_SEX: '4',
  HOVER_MODEL_CITY: '5',
  HOVER_MODEL_INTRODUCE: '6',
} as const

export const GUIDE_TYPE = names(
  'CREATE_ISLAND',
  'BIND_STEAM',
  'USER_SETTING',
  'CHANNEL_TYPE',
  'ISLAND_SETTING',
  'TEXT_CHANNEL_SEND_MSG',
  'TEXT_CHANNEL_MSG_CONTEXT_MENU',
  'WELCOME_VOICE_CHANNEL',
  'FEATURE_VOICE_RECORD',
  'FEATURE_ARTICLE_COLLECT',
)

export const GADGET_ID_ANIMAL_CROSS = 10
export const GADGET_ID_GENSHIN = 20
export const VOICE_PATTERN = { FREE: 1, MEETING: 2 } as const

export const SOUND_EFFECT_TYPE = names(
  'NEW_MSG',
  'LEFT_VOICE',
  'USER_JOIN_VOICE',
  'USER_LEFT_VOICE',
  'CLOSE_MIC',
  'OPEN_MIC',
  'MUTE',
  'QUIT_MUTE',
  'START_KEY_SPEAK',
  'END_KEY_SPEAK',
)

export const MUSIC_PLAYER_LIST = [
  { pid: 0, id: 0, name: '所有音源', icon: '' },
  { id: 2, name: 'QQ音乐', icon: 'qqmusic' },
  { id: 1, name: '网易云音乐', icon: 'music163' },
  { id: 4, name: '酷狗音乐', icon: 'kugou' },
  { id: 5, name: '酷我音乐', icon: 'kuwo' },
  { id: 3, name: 'Spotify', icon: 'spotify' },
] as const

export const GRADIENT_COLOR = [
  {
    key: 'gradient_orange',
    title: '#FB4E8C - #FFCC47',
    default: '#FB4E8C',
    color: 'linear-gradient(45deg, #FB4E8C 0%, #FFCC47 100%)',
  },
  {
    key: 'gradient_purple',
    title: '#FD3A5D - #E64BFF - #485AFF - #5A7FFF',
    default: '#FD3A5D',
    color: 'linear-gradient(225deg, #FD3A5D 0%, #E64BFF 47.92%, #485AFF 99.99%, #5A7FFF 100%)',
  },
  {
    key: 'gradient_green',
    title: '#48FFD3 - #293FFF',
    default: '#48FFD3',
    color: 'linear-gradient(225deg, #48FFD3 0%, #293FFF 100%)',
  },
] as const

/** Kinds of context-menu items that the menu draws itself. */
export const CONTEXT_MENU_KIND = names(
  'CONTEXT_MENU_VOICE',
  'CONTEXT_MENU_ROLE',
  'CONTEXT_MENU_MANAGE_MEMBERS',
  'CONTEXT_MENU_MOVE_VOICE_MEMBER',
  'CONTEXT_MENU_NOTIFY_CHANNEL',
  'CONTEXT_MENU_CURRENCY_MANAGE',
  'CONTEXT_MENU_SET_BLACK',
  'CONTEXT_MENU_SET_SPEAK',
  'CONTEXT_MENU_MANAGE_VOICE_TAG',
)

// Money.
export const OPERATE_TYPE = { GRANT: 1, RUIN: 2 } as const
export const PAY_CHANNEL_TYPE = { ALIPAY: 1, WXPAY: 2 } as const
export const RECHARGE_PAY_TYPE = { ALIPAY: 1, WXPAY: 2 } as const
export const BILL_TYPE = { BELL: 1, MILEAGE: 2, ISLAND_BELL: 3 } as const
export const BILL_ITEM_TYPE = {
  CHARGE: 10,
  REFUND: 11,
  GIFT: 20,
  LEDGER: 30,
  WITHDRAW: 40,
  MALL: 80,
  MEDAL: 100,
} as const
export const BILL_ORDER_STATE = { PROCESSING: 1, SUCCESS: 2, FAIL: 3 } as const
/** What has moved somebody's points. */
export const BIZ_TYPE = {
  SIGN: 60,
  INVITE: 61,
  TRANSFER: 62,
  CHANGE: 63,
  LOTTERY: 66,
  BUY_GOODS: 80,
} as const
export const BILL_DIRECTION = { IN: 1, OUT: 2 } as const
export const ORDER_STATE = { PADDING: 1, SUCCESS: 2, FAILED: 3, CLOSED: 4 } as const

// The application itself.
export const POPUP_SET_TYPE = {
  ACCOUNT: 0,
  SET_NOTICE: 1,
  ADVICE: 2,
  LOGOUT: 3,
  APPEARANCE_SETTING: 4,
  VOICE_SETTING: 5,
  WINDOW_SET: 6,
  ACCOUNT_MANAGE: 7,
  GAME_STATUS_SETTING: 8,
  overlay: 9,
  steamKit: 10,
  ADVANCED_SETTING: 11,
  BLACK_LIST_SETTING: 12,
  MYCOLLECTION: 13,
  MY_WALLET: 14,
  PRIVACY_SETTING: 15,
  SELF_CENTER: 16,
  DEV_MODE: 999,
} as const

export const THEME_LIST = { LIGHT: 'theme-light', DARK: 'theme-dark' } as const
export { HOT_UPDATE_STATUS } from '@contract/host-codes'

export const MPURL_APP_TYPE_TRADING = 4
export const MPURL_APP_TYPE_ISLAND = 5
export const MPURL_APP_TYPE_LOTTERY = 6
export const MPURL_APP_TYPE_VOTE = 7
export const MPURL_APP_TYPE_LISTING = 8
