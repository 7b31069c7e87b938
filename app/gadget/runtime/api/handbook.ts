/** The Animal Crossing handbook: creatures, items, villagers, and what each user has, wants and gives away. */
import type { Needs } from '@/core/requests/records'
import type { Flag, Id, UserBrief } from '@/core/types'
import { bus } from '../bus'
import {
  HANDBOOK_TYPE_ALBUM,
  HANDBOOK_TYPE_ART,
  HANDBOOK_TYPE_CLOTH,
  HANDBOOK_TYPE_DIY,
  HANDBOOK_TYPE_FISH,
  HANDBOOK_TYPE_FOSSIL,
  HANDBOOK_TYPE_FURNITURE,
  HANDBOOK_TYPE_INSECT,
  HANDBOOK_TYPE_MARINE_LIFE,
  HANDBOOK_TYPE_MATERIAL,
  HANDBOOK_TYPE_MILEAGE_FURNITURE,
  HANDBOOK_TYPE_NPC,
  HANDBOOK_TYPE_POSTER,
  HANDBOOK_TYPE_REACTION,
  HANDBOOK_TYPE_VILLAGE_PHOTO,
} from '../handbook-constants'
import { apiRequest, path } from '../requests'
import { ANY_RECORD, WHOLE_LIST, type Cursor, type CursorPage } from './common'
import type { FeedPost } from './posts'

type Mark = 0 | 1

/** A fish, an insect or a sea creature, with the user's marks. */
export interface HandbookEntity {
  id: number
  /** 1, 2 or 16. */
  handbookType: number
  name: string
  englishName?: string
  japaneseName?: string
  picUrl: string
  price: number
  collected: Flag
  wanted: Flag
  /** Right now. */
  canCatch?: Flag
  timeShow?: string
  fishPlace?: string
  fishSize?: string
  bugPlace?: string
  weather?: string
  /** Numbers of months, joined by "、". */
  northernHemisphereMonth?: string
  southernHemisphereMonth?: string
  unlockObtained?: string
  biteRange?: string
  fishingDifficulty?: string
  speed?: string
  description?: string
}

export interface HandbookItemRecord {
  id: number
  /** A `HANDBOOK_TYPE_*` value. */
  type: number
  name: string
  /** The variant. */
  style?: string
  picUrl: string
  /** How many the user has; the first fossil, work of art or recipe is the one that was donated or learned. */
  count: number
  wanted: Mark
  /** Whether the user gives it away. */
  exchangeTag: Mark
  /** It can be bought in the game. */
  canGet?: Flag
  /** There is a forgery of this work of art. */
  hasFake?: Flag
}

/** Which part of an item's detail tells of its category. */
export const HANDBOOK_RECORDS = {
  [HANDBOOK_TYPE_CLOTH]: 'cloth',
  [HANDBOOK_TYPE_MATERIAL]: 'material',
  [HANDBOOK_TYPE_POSTER]: 'poster',
  [HANDBOOK_TYPE_VILLAGE_PHOTO]: 'animalPhoto',
  [HANDBOOK_TYPE_FURNITURE]: 'furniture',
  [HANDBOOK_TYPE_MILEAGE_FURNITURE]: 'mileageFurniture',
  [HANDBOOK_TYPE_ART]: 'artWork',
  [HANDBOOK_TYPE_FOSSIL]: 'entity',
  [HANDBOOK_TYPE_FISH]: 'entity',
  [HANDBOOK_TYPE_INSECT]: 'entity',
  [HANDBOOK_TYPE_MARINE_LIFE]: 'entity',
  [HANDBOOK_TYPE_DIY]: 'diyProduct',
  [HANDBOOK_TYPE_ALBUM]: 'album',
  [HANDBOOK_TYPE_NPC]: 'npc',
  [HANDBOOK_TYPE_REACTION]: 'reaction',
} as const

/** What the game says of an item; beside these, texts and numbers that differ by category. */
export interface HandbookProperties {
  name?: string
  color?: string
  color2?: string
  /** Above 0 when the item can be remade into other styles. */
  canModify?: number
  diyStyleSpecialTag?: string
  requiredMaterial?: { material: { name: string }; amount: number }[]
  truePicUrl?: string
  fakePicUrl?: string
  hasFake?: Flag
  [property: string]: unknown
}

export type HandbookItem = HandbookItemRecord & {
  [Part in (typeof HANDBOOK_RECORDS)[keyof typeof HANDBOOK_RECORDS]]?: HandbookProperties
}

export interface ItemFilterGroup {
  name: string
  selValues: { name: string; value: Id }[]
}
/** The tags by which the items of one category can be narrowed. */
export interface ItemFilterConfig {
  type: number
  filterConfig: ItemFilterGroup[]
}

export interface VillagerRecord {
  id: number
  name: string
  englishName?: string
  japaneseName?: string
  iconUrl: string
  picUrl: string
  likes: number
  liked: Flag
  /** Lives on the user's island. */
  had: Flag
  followed: Flag
  /** 1 male, 0 female. */
  gender: Flag
  birthMonth?: number
  birthDate?: number
  nature?: string
  race?: string
  petPhrase?: string
  bio?: string
  hobby?: string
  amiibo?: string
  favAlbum?: string
  favColor1?: string
  favColor2?: string
  favStyle?: string
  favStyle2?: string
  housePicUrl?: string
  inHousePicUrl?: string
  /** How many notices of a move are open. */
  countMoving?: number
}

/** What the handbook's pages tell each other. */
declare module '../bus' {
  interface PageEvents {
    /** A creature's mark was saved in a list. */
    HANDBOOK_REFRESH: []
    HANDBOOK_COLLECT_REFRESH: [handbook: unknown]
    /** The item as it is after a mark has changed. */
    HANDBOOK_DETAIL_REFRESH: [item: HandbookItem]
    HANDBOOK_VILLAGE_REFRESH: [villager: Pick<VillagerRecord, 'id' | 'likes' | 'liked' | 'had' | 'followed'>]
  }
}

/** Makes a call, and tells the page's other views when the user's handbook has changed with it. */
export function callWithHandbookRefresh<Fields, Reply extends { currentEditHandbook?: unknown }>(
  call: (fields: Fields) => Promise<Reply>,
  fields: Fields,
): Promise<Reply> {
  const request = call(fields)
  const announce = (reply: Reply | null) => {
    const handbook = reply?.currentEditHandbook
    // The caller has the reply first.
    if (handbook) setTimeout(() => bus.$emit('HANDBOOK_COLLECT_REFRESH', handbook))
  }
  request.then(announce, () => {})
  return request
}

/** Which creatures a list shows; an empty text is no condition. */
export type CreatureFilter = {
  place?: string
  /** 1 north, 2 south, 0 both. */
  hemisphere?: number
  month?: string
  getNoneCollected?: Mark
  getCanCatch?: Mark
  fishSize?: string
  query?: string
}
interface Creatures {
  /** The `id` is that of the item, the entity has one of its own. */
  list: { id: number; entity: HandbookEntity }[]
  placeList?: string[]
  sizeList?: string[]
}

const CREATURES = { needs: { list: [{ entity: { id: 0 } }] as [Needs<Creatures['list'][number]>] } }
export const listHandbookFish = (filter: CreatureFilter) =>
  apiRequest.post<Creatures>('/animalCrossing/handbook/fish/v2', filter, CREATURES)
export const listHandbookBugs = (filter: CreatureFilter) =>
  apiRequest.post<Creatures>('/animalCrossing/handbook/bug/v2', { ...filter, fishSize: undefined }, CREATURES)
export const listHandbookDiveFish = (filter: CreatureFilter) =>
  apiRequest.post<Creatures>('/animalCrossing/handbook/diveFish', filter, CREATURES)

type EntityMark = { entityId: Id; status: Mark }
export const setHandbookEntityCollected = (fields: EntityMark) =>
  apiRequest.post<{ currentEditHandbook?: unknown }>('/animalCrossing/handbook/setEntityCollected', fields)
export const setHandbookEntityWanted = (fields: EntityMark) =>
  apiRequest.post('/animalCrossing/handbook/setEntityWanted', fields)

/** A whole category in one reply. */
export const listHandbookItems = (fields: { type: number; size: number }) =>
  apiRequest.post<{ list: HandbookItemRecord[] }>('/animalCrossingItem/list', fields, WHOLE_LIST)
export const listHandbookItemsV2 = (
  fields: Cursor & {
    type: number
    /** 0 for all. */
    subType: number
    query: string
    /** By name or as the game has them. */
    orderType: 'sort' | 'inGameSort'
    /** A `HANDBOOK_FILTER_*` value, or 0. */
    filterStore: number
    islandId?: Id
    isPublish?: boolean
    typeName?: string
    querys?: string
    /** JSON text of `{type, filters}`: the chosen groups of the category's `ItemFilterConfig`. */
    superItemDetailFilterJson?: string
  },
) => apiRequest.post<CursorPage<HandbookItemRecord>>('/animalCrossingItem/listV2', fields, WHOLE_LIST)
/** The items that a text of an exchange names. */
export const getExchangeInfoFilter = (fields: { querys: string }) =>
  apiRequest.post<CursorPage<HandbookItemRecord>>(
    '/animalCrossingItem/exchangeInfoFilter',
    fields,
    WHOLE_LIST,
  )
export const getItemSubTypes = (fields: { type: number }) =>
  apiRequest.post<{ list: { type: number; name: string }[] }>(
    '/animalCrossingItem/getSubType',
    fields,
    WHOLE_LIST,
  )
export const getItemFilterConfig = () =>
  apiRequest.post<{ config: ItemFilterConfig[] }>(
    '/animalCrossingItem/filterConfig',
    {},
    { needs: { config: [{ type: 0, filterConfig: [{ selValues: [] }] }] } },
  )

export const setHandbookItemCount = ({
  exchangeTag = 0,
  ...fields
}: {
  itemId: Id
  count: number
  exchangeTag?: Mark
}) => apiRequest.post('/animalCrossingItem/setItemCount', { ...fields, exchangeTag })
export const setHandbookItemWanted = (fields: { itemId: Id; status: Mark }) =>
  apiRequest.post('/animalCrossingItem/setWanted', fields)

type OneItem = { itemId: Id }
export const getHandbookItemInfo = (fields: OneItem) =>
  apiRequest.post<{ item?: HandbookItem; userHaveCount: number; userWantCount: number }>(
    '/animalCrossingItem/info',
    fields,
    { ...ANY_RECORD, kinds: { reaction: 'record' } },
  )
/** The styles into which an item can be remade; the fields come from the record of its category. */
export const listItemDiyStylesByName = ({
  name,
  color,
  diyStyleSpecialTag,
}: Pick<HandbookProperties, 'name' | 'color' | 'diyStyleSpecialTag'>) =>
  apiRequest.post<{ list: { picUrl: string; styleName: string }[] }>(
    '/animalCrossingItem/itemDiyStylesByNameV2',
    { name, color, diyStyleSpecialTag },
    WHOLE_LIST,
  )

/** Somebody who gives an item away or looks for it, and since when. */
export type ItemUser = UserBrief & { addTime: number }
export const listItemHaveUsers = (fields: OneItem & Cursor) =>
  apiRequest.post<CursorPage<ItemUser>>('/animalCrossingItem/listItemHaveUser', fields)
export const listItemWantUsers = (fields: OneItem & Cursor) =>
  apiRequest.post<CursorPage<ItemUser>>('/animalCrossingItem/listItemWantUser', fields)

type OfCategory = Cursor & { type: number; subType?: Id }
/** Another user's items, with the marks of whoever asks. */
export const listUserHandbookItems = ({
  otherUid,
  ...fields
}: OfCategory & { otherUid: Id; filterStore: number }) =>
  apiRequest.post<CursorPage<HandbookItemRecord>>(
    path`/animalCrossingItem/u/${otherUid}/items`,
    fields,
    WHOLE_LIST,
  )
export const listItemsCanExchangeIDontHave = (
  fields: OfCategory & {
    canExchangeUid: Id
    /** The field's name is the service's. */
    donHaveUid: Id
  },
) =>
  apiRequest.post<CursorPage<HandbookItemRecord>>(
    '/animalCrossingItem/listItem4CanExchangeIDontHave',
    fields,
    WHOLE_LIST,
  )
export const listItemsWantIHave = (fields: OfCategory & { wantUid: Id; haveUid: Id }) =>
  apiRequest.post<CursorPage<HandbookItemRecord>>(
    '/animalCrossingItem/listItem4WantIHave',
    fields,
    WHOLE_LIST,
  )

/** An empty text is no condition, and so is the gender "-1". */
export const listVillagers = ({
  name,
  size = 10,
  ...fields
}: Cursor & {
  /** Part of a Chinese, Japanese or English name. */
  name?: string
  nature?: string
  race?: string
  gender?: string
  birthMonth?: string
  /** 1 lives on the user's island, 2 followed. */
  filter?: 0 | 1 | 2
}) =>
  apiRequest.post<CursorPage<VillagerRecord> & { races?: string[]; natures?: string[] }>(
    '/animalCrossing/animal/listV2',
    { ...fields, size, query: name },
    WHOLE_LIST,
  )

type OneVillager = { animalId: Id }
export const getVillager = ({ animalId }: OneVillager) =>
  apiRequest.post<{ animal?: VillagerRecord }>(path`/animalCrossing/animal/${animalId}`, {}, ANY_RECORD)
/** Likes the villager, or takes it back; `status` says which. */
export const likeVillager = ({ animalId }: OneVillager) =>
  apiRequest.post<{ status: Flag }>(path`/animalCrossing/animal/${animalId}/like`, {}, ANY_RECORD)
/** Flips whether the villager lives on the user's island. */
export const setVillagerHaveStatus = ({ animalId }: OneVillager) =>
  apiRequest.post(path`/animalCrossing/animal/${animalId}/setHaveStatus`)
/** Follows the villager, or no longer. */
export const followVillager = ({ animalId }: OneVillager) =>
  apiRequest.post(path`/animalCrossing/animal/${animalId}/follow`)
/** The newest notices of people from whom this villager moves away. */
export const listNewestVillagerMoves = ({
  size = 10,
  ...fields
}: Cursor & {
  /** The villager's id. */
  relatedExchangeId: Id
}) =>
  apiRequest.post<CursorPage<FeedPost>>('/animalCrossing/exchange/newestAnimalMoving', { ...fields, size })
