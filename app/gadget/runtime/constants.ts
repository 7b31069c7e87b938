/** What all gadget pages share: hosts, storage keys, and the numbers by which the service knows things. */
import {
  API_HOST,
  GATEWAY_API_HOST,
  IMAGE_HOST,
  IS_TEST,
  settings,
  STORAGE_TOKEN,
  STORAGE_UID,
} from '@/core/constants'

export {
  CLIENT_TYPE,
  GADGET_ID_ANIMAL_CROSS,
  GADGET_ID_GENSHIN,
  GRADIENT_COLOR,
  IDENTITY_CHANNEL_PUB,
  IDENTITY_CHANNEL_READ,
  IDENTITY_GROUP_MANAGE_AT_ALL,
  IDENTITY_GROUP_MANAGE_CHANNEL,
  IDENTITY_GROUP_MANAGE_EDIT_GROUP,
  IDENTITY_GROUP_MANAGE_MEMBER,
  IDENTITY_GROUP_MANAGE_MESSAGE,
  MPURL_APP_TYPE_ISLAND,
  MPURL_APP_TYPE_LISTING,
  MPURL_APP_TYPE_LOTTERY,
  MPURL_APP_TYPE_TRADING,
  MPURL_APP_TYPE_VOTE,
} from '@/core/constants'

/** 1 when the page talks to the test hosts. */
export const IS_DEV = Number(IS_TEST)
export const GET_BASE_URL = API_HOST
export const GET_GO_BASE_URL = GATEWAY_API_HOST
/** Folder of the pages that people see who open a shared gadget outside the client. */
export const SHARE_GADGET_URL = `${settings.phonePagesHost}kivo/${IS_DEV ? 'test/' : ''}`
export const FILE_PATH = `${IMAGE_HOST}kivo_gadget/default/`
export const PROD_HOST_NAME = new URL(settings.webHost.production).host
export const DEV_HOST_NAME = new URL(settings.webHost.test).host

export const TOKEN = STORAGE_TOKEN
export const UID = STORAGE_UID
export const CLIENT_VERSION = 'CLIENT_VERSION'

/** Kinds of what is shared and forwarded; most are the number of the gadget that it comes from. */
export const ISLAND_RELATED_TYPE_CIRCLE = 1
export const ISLAND_RELATED_TYPE_EXCHANGE = 2
export const ISLAND_RELATED_TYPE_RANK = 3
export const ISLAND_RELATED_TYPE_LOTTERY = 4
export const ISLAND_RELATED_TYPE_VOTE = 5
export const ISLAND_RELATED_TYPE_ISLAND = 6
export const ISLAND_RELATED_TYPE_LISTING = 8
export const ISLAND_RELATED_TYPE_GENSHIN_RECRUIT = 19
export const ISLAND_RELATED_TYPE_CLOCK_SIGN = 24
export const ISLAND_RELATED_TYPE_NFT_WALL = 36
export const ISLAND_RELATED_TYPE_MALL = 40
export const ISLAND_RELATED_TYPE_ACTIVITY = 45

export const REPORT_CONTENT_TYPE_POST = 1
export const REPORT_CONTENT_TYPE_COMMENT = 2
export const REPORT_CONTENT_TYPE_REPLY = 3
export const REPORT_CONTENT_TYPE_OTHER_COMMENT = 4
export const REPORT_CONTENT_TYPE_OTHER_REPLY = 5
export const REPORT_CONTENT_TYPE_QUEUE = 6
export const REPORT_CONTENT_TYPE_USER = 7
export const REPORT_OFFENCE_TYPE_OTHER = 100

export const CHANNEL_TYPE = { TEXT: 1, VOICE: 2, FEEDS: 3, ARTICLE: 4, LINK: 5, RESOURCE: 6 } as const
export const CLIENT_TYPE_PLAT: Partial<Record<number, string>> = { 1: 'IOS', 2: 'ANDROID', 3: 'WEB' }
export const ISLAND_CMT_RESOURCE_TYPE = { pic: 1, video: 3, file: 5, log: 6 } as const
export const DSBRIDGE_OPEN_ROLE_TYPE = { select: 1, create: 2, edit: 3 } as const
export const ISLAND_PUNISH_TYPE = { warning: 1, mute: 2, block: 3 } as const
export const ISLAND_PUNISH_TYPE_DESC = { 1: '警告', 2: '禁言', 3: '封禁' } as const
export const LOTTERY_METHOD = { TIME: 1, PEOPLE_COUNT: 2 } as const
/** How many days the date pickers offer. */
export const PICKER_TIME_LEN = { MOUTH: 31, WEEK: 8 } as const
