/** The vocabulary of the Animal Crossing pages. */
import { IMAGE_HOST } from '@/core/constants'
import { FILE_PATH } from './constants'

export const HANDBOOK_TYPE_FISH = 1
export const HANDBOOK_TYPE_INSECT = 2
export const HANDBOOK_TYPE_FOSSIL = 3
export const HANDBOOK_TYPE_DIY = 4
export const HANDBOOK_TYPE_MATERIAL = 5
export const HANDBOOK_TYPE_VILLAGE = 6
export const HANDBOOK_TYPE_ALBUM = 7
export const HANDBOOK_TYPE_CLOTH = 8
export const HANDBOOK_TYPE_ART = 9
export const HANDBOOK_TYPE_FURNITURE = 10
export const HANDBOOK_TYPE_MILEAGE_FURNITURE = 11
export const HANDBOOK_TYPE_POSTER = 12
export const HANDBOOK_TYPE_VILLAGE_PHOTO = 13
export const HANDBOOK_TYPE_NPC = 14
export const HANDBOOK_TYPE_REACTION = 15
export const HANDBOOK_TYPE_MARINE_LIFE = 16

export const HANDBOOK_PAGETYPE_MOVE = 10
export const HANDBOOK_PAGETYPE_LISTING = 11
export const FORWARD_FEEDS_ITEM = 12

export const HANDBOOK_FILTER_HAVE = 1
export const HANDBOOK_FILTER_NOT_HAVE = 2
export const HANDBOOK_FILTER_WANT = 3
export const HANDBOOK_FILTER_CAN_EXCHANGE = 4
export const HANDBOOK_FILTER_HAS_MORE = 100

export const HANDBOOK_DETAIL_TAB_DETAIL = 1
export const HANDBOOK_DETAIL_TAB_HAVE = 2
export const HANDBOOK_DETAIL_TAB_WANT = 3

/** The kinds that people exchange. */
export const HANDBOOK_CHANGE_LIST = [
  { name: '化石', type: 3, pageType: 5 },
  { name: 'DIY', type: 4, pageType: 7 },
  { name: '里程家具', type: 11, pageType: 6 },
  { name: '唱片', type: 7, pageType: 8 },
  { name: '艺术品', type: 9, pageType: 9 },
  { name: '村民相片', type: 13, pageType: 13 },
]

export const HANDBOOK_FILTER = [
  { name: '我有的', type: HANDBOOK_FILTER_HAVE },
  { name: '我没有的', type: HANDBOOK_FILTER_NOT_HAVE },
  { name: '我想要的', type: HANDBOOK_FILTER_WANT },
  { name: '我可交换的', type: HANDBOOK_FILTER_CAN_EXCHANGE },
]
export const HANDBOOK_FILTER2 = [
  { name: '我多余的', type: HANDBOOK_FILTER_HAS_MORE },
  { name: '我没有的', type: HANDBOOK_FILTER_NOT_HAVE },
  { name: '我已捐的', type: HANDBOOK_FILTER_HAVE },
]

export interface HandbookKind {
  name: string
  type: number
  path: string
  icon: string
  /** The cover picture; a few kinds have none. */
  url?: string
  myCount: number
  totalCount?: number
}

type Row = [
  name: string,
  type: number,
  view: string,
  totalCount: number | undefined,
  icon: string,
  cover?: string,
]

const ROWS: Row[] = [
  ['鱼', 1, 'list', 80, 'hb_fish.png', 'hb_fish.png'],
  ['虫', 2, 'list', 80, 'hb_worm.png', 'hb_worm.png'],
  ['海洋生物', 16, 'list', 40, 'hb_marine_life.png', 'hb_marine_life.png'],
  ['化石', 3, 'item2', 73, 'hb_fossil.png', 'hb_fossil.png'],
  ['艺术品', 9, 'item2', 43, 'icon_art.png', 'icon_art.png'],
  ['村民', 6, 'village', 10, 'hb_village3.png', 'hb_village3.png'],
  ['DIY', 4, 'item', 593, 'hb_diy.png', 'hb_diy.png'],
  ['家具', 10, 'item', 3132, 'icon_furniture.png', 'icon_furniture.png'],
  ['里程家具', 11, 'item', 449, 'icon_mileage_furniture.png', 'icon_mileage_furniture.png'],
  ['唱片', 7, 'item', 95, 'hb_album.png', 'hb_album.png'],
  ['服饰', 8, 'item', 4636, 'icon_cloth.png', 'icon_cloth.png'],
  ['海报', 12, 'item', 483, 'hb_poster.png', 'hb_material.png'],
  ['村民相片', 13, 'item', 475, 'hb_village_photo.png', 'hb_material.png'],
  ['NPC', 14, 'item', undefined, 'hb_npc.png', undefined],
  ['反应', 15, 'item', 88, 'hb_reaction.png', undefined],
  ['素材', 5, 'item', undefined, 'hb_material.png', 'hb_material.png'],
]

/** The index of the handbook, in the order in which it is shown. */
export const HANDBOOK_TYPE: HandbookKind[] = ROWS.map(([name, type, view, totalCount, icon, cover]) => ({
  name,
  type,
  path: view === 'village' ? '/handbook/village/list' : `/handbook/${view}?type=${type}`,
  icon: `${FILE_PATH}common/handbook/${icon}`,
  url: cover && `${IMAGE_HOST}animal_crossing_mp/handbook/${cover}`,
  myCount: 0,
  totalCount,
}))

export const SELECT_WORLD_NORTH = '北半球'
export const SELECT_WORLD_SOUTH = '南半球'
export const HANDBOOK_SELECT_WORLD_DEFAULT = SELECT_WORLD_NORTH
export const HANDBOOK_SELECT_WORLD_OPTS = [SELECT_WORLD_NORTH, SELECT_WORLD_SOUTH]
export const HANDBOOK_SELECT_ANIMAL_TYPE_DEFAULT = '全部类型'
export const HANDBOOK_SELECT_ANIMAL_CHAR_DEFAULT = '全部性格'
export const HANDBOOK_SELECT_FISH_SIZE_DEFAULT = '全部鱼影'

export const CIRCLE_SELECT_SEX_OPTS = [
  { name: '全部性别', code: -1 },
  { name: '男', code: 1 },
  { name: '女', code: 0 },
]
export const CIRCLE_SELECT_MONTH_DEFAULT = '全部月份'
export const CIRCLE_SELECT_MONTH_OPTS = [
  CIRCLE_SELECT_MONTH_DEFAULT,
  ...Array.from({ length: 12 }, (_, month) => `${month + 1}月`),
]
export const CIRCLE_SELECT_PLACE_DEFAULT = '全部位置'

export const LISTING_COVER_BIG = `${IMAGE_HOST}animal_crossing_mp/listing/banner_cover2.png`
export const LISTING_COVER_MIN = `${IMAGE_HOST}animal_crossing_mp/listing/listing_cover_min.png`

/** What the pages of design lists tell each other. */
declare module './bus' {
  interface PageEvents {
    LISTING_DETAIL_UPDATE: [listing?: unknown]
    LISTING_DETAIL_PUSH_ITEM: [item?: unknown]
    SELECT_LISTING_TAGS: [tags: string[]]
  }
}
