/*
 * Serves a made-up game map: kinds of things, one item for each kind at each place, and points
 * scattered around those places. All of this is built once when the module loads and shared by
 * every world; only the pins, a set of point ids per user, belong to a world. Points refer to the
 * item objects themselves, and items to their kind, so counts and filters can follow these links.
 */
import type {
  FoundItem,
  MapPointCategory,
  MapPointCategoryGroup,
  PinnedStatistic,
} from '../../../app/gadget/genshin_map/api'
import { areaPositions } from '../../../app/gadget/genshin_map/areas'
import { emojiFile } from '../game-pictures'
import { refuse, type Endpoints } from '../http'
import { STATUS } from '../codes'
import { randomFrom } from '../pictures'
import { perWorld } from '../world'

/** `key name emoji points`; what is counted comes first. */
const FEATURES = `
Anemoculus 风神瞳 🍃 65
Geoculus 岩神瞳 🪨 131
Challenge 限时挑战 ⏳ 160
Quest 世界任务 📜 90
Book 书籍 📖 158
Chest 宝箱 🎁 1800`
const PLAIN = `
Teleport 传送锚点 🌀 84
Statue 七天神像 🗿 12
Ore 矿石 💎 1400
Boar 野猪 🐗 300
Flower 甜甜花 🌼 800`

/**
 * Types follow the row order from here: the six features get 8 to 13 and the plain kinds 14 to 18.
 * Moving a row changes its type.
 */
const FIRST_TYPE = 8
const readKinds = (rows: string) =>
  rows
    .trim()
    .split('\n')
    .map((row) => {
      // Columns are split at single spaces, so a name must not contain one.
      const [category = '', name = '', emoji = '', count] = row.split(' ')
      return { category, name, emoji, count: Number(count) }
    })
const features = readKinds(FEATURES)
/** Quests and books have the types 11 and 12, whose details the phone app has. */
const kinds = [...features, ...readKinds(PLAIN)].map((kind, place) => ({ ...kind, type: FIRST_TYPE + place }))
const places = areaPositions.flatMap((area) => area.places)

/** Each kind has one item at each named place. */
const items = kinds.flatMap((kind, row) =>
  places.map((place, column) => ({
    id: 1 + row * places.length + column,
    name: `${place.name}的${kind.name}`,
    place,
    kind,
  })),
)

const random = randomFrom('genshin-map')
/**
 * With random() between 0 and 1 the offset stays within the spread and tends towards the middle:
 * draws of 0.75 and 0.5 with spread 7 move a point by 1.75.
 */
const around = (middle: number, spread: number) => (middle + (random() + random() - 1) * spread).toFixed(6)
/**
 * Hands a kind's points to the places in turn, using the same row and column layout as items. With
 * 30 places, the 65 points of the first kind would give the first five places three each and the
 * others two.
 */
const points = kinds
  .flatMap((kind, row) =>
    Array.from({ length: kind.count }, (_, at) => items[row * places.length + (at % places.length)]!),
  )
  .map((item, place) => {
    // The first of a kind stands at the place itself.
    const spread = item.kind.category === 'Teleport' ? 1 : 7
    // Ids run on through all kinds: the first kind has 1 to 65, the second starts at 66.
    return { id: 1 + place, lng: around(item.place.lng, spread), lat: around(item.place.lat, spread), item }
  })

const pins = perWorld((world) => {
  // The first account begins with every third point pinned; others have no set until they pin
  // something.
  const [first = 0] = world.accounts.keys()
  return new Map([[first, new Set(points.filter(({ id }) => id % 3 === 0).map(({ id }) => id))]])
})

const entryOf = ({ category, name, type }: (typeof kinds)[number]): MapPointCategory => ({
  category,
  name,
  type,
})

export const genshinMap: Endpoints = {
  '/genshinMap/fetchAllMapPointsV2': {
    // Comma-separated text with a header line and one line per point; the level is 1 throughout.
    open: () =>
      [
        'id,lng,lat,level,itemId,category',
        ...points.map(({ id, lng, lat, item }) => [id, lng, lat, 1, item.id, item.kind.category].join(',')),
      ].join('\n'),
  },
  'GET /genshinItem/listMapPointCategory': {
    // Cutting at features.length works because the features come first in kinds.
    open: (): { list: MapPointCategoryGroup[] } => ({
      list: [
        { title: '收集', feature: true, list: kinds.slice(0, features.length).map(entryOf) },
        { title: '地点与素材', feature: false, list: kinds.slice(features.length).map(entryOf) },
      ],
    }),
  },
  '/genshinMap/userPinnedStatistic': {
    open({ user, world }) {
      // Without a user or any pins mine is undefined, and each myCount comes out as 0.
      const mine = pins(world).get(user?.uid ?? 0)
      const list = kinds.map(({ type }): PinnedStatistic => {
        const all = points.filter(({ item }) => item.kind.type === type)
        return { type, myCount: all.filter(({ id }) => mine?.has(id)).length, totalCount: all.length }
      })
      return { list }
    },
  },
  '/genshinMap/listMyPinnedMapPoint': ({ user, world }) => ({ list: [...(pins(world).get(user.uid) ?? [])] }),
  '/genshinMap/setMapPointPinned'({ fields, user, world }) {
    const id = Number(fields.mapPointId)
    if (!points.some((point) => point.id === id)) refuse(STATUS.refused, '标点不存在')
    const mine = pins(world).get(user.uid) ?? new Set<number>()
    // Stores the set before changing it, so a user's first pin is kept.
    pins(world).set(user.uid, mine)
    // Works as a switch: a pinned point is released with status 0, any other is pinned with status
    // 1.
    if (mine.delete(id)) return { status: 0 }
    mine.add(id)
    return { status: 1 }
  },
  '/genshinMap/resetPinnedMapPointByType'({ fields, user, world }) {
    // Clears only the caller's pins; a type that no point has changes nothing.
    const gone = points.filter(({ item }) => item.kind.type === Number(fields.type))
    for (const { id } of gone) pins(world).get(user.uid)?.delete(id)
  },
  '/genshinItem/getItemInfo': {
    open({ fields, world }) {
      const item =
        items.find(({ id }) => id === Number(fields.itemId)) ?? refuse(STATUS.refused, '内容不存在')
      const { kind, name, place } = item
      return {
        item: {
          type: kind.type,
          itemObject: {
            name,
            picUrl: `${world.origin}/genshin/item/${emojiFile(kind.emoji)}`,
            description: `在${place.name}附近可以找到。`,
            waysToObtain: '走近后按下交互键。\n夜里更容易看见。',
            waysToUse: kind.category === 'Ore' ? '锻造武器' : '',
            information: `${place.name}一共有 ${points.filter((point) => point.item === item).length} 处。`,
            hasStrategy: kind.category === 'Geoculus',
            linkedStrategyUrl: 'https://guide.example/geoculus',
          },
        },
      }
    },
  },
  '/genshinItem/list': {
    open({ fields }) {
      // The text before the first dash is sought in the kind's name, the rest in the item's name,
      // with later dashes put back. A query without a dash filters by kind alone, and an empty one
      // finds everything.
      const [head = '', ...words] = (fields.query ?? '').split('-')
      const found = items.filter(
        ({ name, kind }) => kind.name.includes(head) && name.includes(words.join('-')),
      )
      const list = found
        .slice(0, Number(fields.size) || 20)
        .map(({ id, name, kind }): FoundItem => ({ id, name, itemObject: { category: kind.category } }))
      return { list }
    },
  },
}
