/*
 * Answers the calls about a handbook of Animal Crossing items: what there is, what each user has
 * noted about it, and who could exchange what with whom. For each world handbooks holds the items
 * and, by uid and item id, the marks; reads go through markOf and changes of single marks through
 * note. The rules gives and wants turn a mark into an offer or a wish, and the lists, user counts
 * and exchange pages all build on them. Most item lists start from itemsAsked and end in page,
 * which adds the marks of the viewer.
 */
import type { HandbookEntity, HandbookItemRecord } from '../../../app/gadget/runtime/api'
import { STATUS } from '../codes'
import { emojiFile } from '../game-pictures'
import { refuse, type Call, type Endpoints } from '../http'
import { pageOf } from '../paging'
import { randomFrom } from '../pictures'
import { briefRecord } from '../records'
import { handbookEntries, kinds, tags, type HandbookEntry } from '../seed/handbook'
import type { Account } from '../types'
import { perWorld, type World } from '../world'
import { villageOf } from './villagers'

const FISH = 1
const INSECT = 2
const MARINE_LIFE = 16
/** Of fossils and works of art everybody wants the first one, for the museum. */
const COLLECTED = [3, 9]
/** Of these the second one is given away, without a mark for it. */
const COUNTED = [...COLLECTED, 4]
/** The kinds that people exchange. */
const EXCHANGED = [...COUNTED, 7, 11, 13]
/**
 * Ids are this number plus the item's place among the entries, so an entry put in the middle moves
 * the ids of all after it.
 */
const FIRST_ITEM = 501
/** Creatures have an id of their own, beside that of their item. */
const ENTITY = 7000

type Item = HandbookEntry & { id: number }

/** What somebody has noted about an item. */
interface Mark {
  count: number
  wanted: 0 | 1
  /**
   * Whether the user offers the item. For the kinds in COUNTED gives looks at the count instead.
   */
  exchangeTag: 0 | 1
  time: number
}
/**
 * Shared by all items without a mark, so it must not be changed; note copies it into a new object.
 */
const NO_MARK: Mark = { count: 0, wanted: 0, exchangeTag: 0, time: 0 }

const handbooks = perWorld((world) => {
  const items = handbookEntries().map((entry, place): Item => ({ ...entry, id: FIRST_ITEM + place }))
  const marks = new Map<number, Map<number, Mark>>()
  const random = randomFrom('handbook')
  // Whole hours back from now, up to 20, so that the lists of users have an order to show.
  const time = () => Date.now() - Math.round(random() * 20) * 3_600_000
  for (const [place, uid] of [...world.accounts.keys()].entries()) {
    const noted = items.map(({ id, type }): [number, Mark] => {
      // What the first account gives away the second one looks for, and the other way round.
      const isArranged = place < 2 && EXCHANGED.includes(type)
      // The first account gives even ids and the second odd ones. Item 501 is 501 + 0, odd, for
      // the first, who wants it, and 501 + 1, even, for the second, who gives it.
      const isGiven = isArranged ? (id + place) % 2 === 0 : random() < 0.4
      const has = isGiven || (!isArranged && random() < 0.3)
      // A given item of a counted kind needs a count of 2, since gives asks there for more than
      // one; for other kinds 1 and the tag are enough.
      const count = has ? 1 + Number(isGiven && COUNTED.includes(type)) : 0
      // Only what somebody lacks can be wanted: always in the arranged exchanges, otherwise about
      // half of the time.
      const wanted = !has && (isArranged || random() < 0.5) ? 1 : 0
      return [id, { count, wanted, exchangeTag: isGiven ? 1 : 0, time: time() }]
    })
    marks.set(uid, new Map(noted))
  }
  return { items, marks }
})

const marksOf = (world: World, uid = 0) => {
  const { marks } = handbooks(world)
  const known = marks.get(uid) ?? new Map<number, Mark>()
  // Without a user, or with a uid that is NaN, the empty map is returned but not kept, so no marks
  // gather under nobody.
  if (uid) marks.set(uid, known)
  return known
}
const markOf = (world: World, uid: number | undefined, { id }: Item) => marksOf(world, uid).get(id) ?? NO_MARK

function note(world: World, uid: number, itemId: number, change: Partial<Mark>) {
  // Checked here for all callers, so a creature id that is off, or a missing item id, can't leave
  // a mark for an item that doesn't exist.
  if (!handbooks(world).items.some(({ id }) => id === itemId)) refuse(STATUS.refused, '物品不存在')
  const marks = marksOf(world, uid)
  // Later spreads win: a new mark starts from NO_MARK, an old one keeps what change doesn't name.
  // The time is renewed on each change, which moves the user up in the lists of usersWith.
  marks.set(itemId, { ...NO_MARK, ...marks.get(itemId), ...change, time: Date.now() })
}

/**
 * Of counted kinds the first one is kept, so a count of 1 offers nothing and 2 does, with or
 * without the tag.
 */
const gives = ({ type }: Item, { count, exchangeTag }: Mark) =>
  COUNTED.includes(type) ? count > 1 : count > 0 && exchangeTag === 1
/**
 * Kinds in COLLECTED are wanted as soon as the count is 0, so somebody without any marks looks for
 * all of them. A wanted mark has no effect once the count is above 0.
 */
const wants = ({ type }: Item, { count, wanted }: Mark) =>
  count === 0 && (COLLECTED.includes(type) || wanted === 1)

/** The lists by what their user has noted, by the numbers that the client sends. */
const STORES: Record<number, (item: Item, mark: Mark) => boolean> = {
  1: (_, { count }) => count > 0,
  2: (_, { count }) => count === 0,
  3: wants,
  4: gives,
  100: (_, { count }) => count > 1,
}

const picture = ({ origin }: World, { emoji, hue }: Pick<Item, 'emoji' | 'hue'>) =>
  `${origin}/animal_crossing_mp/item/${emojiFile(emoji, hue)}`

function itemRecord(world: World, item: Item, uid?: number): HandbookItemRecord {
  const { id, type, name, style = '', canGet = 0, details } = item
  const { count, wanted, exchangeTag } = markOf(world, uid, item)
  // Only the presence of the key counts, even if the description were empty.
  const hasFake = 'fakeDescription' in details
  return { id, type, name, style, picUrl: picture(world, item), count, wanted, exchangeTag, canGet, hasFake }
}

/** All items, with what somebody has noted about them. */
export const itemRecords = (world: World, uid?: number) =>
  handbooks(world).items.map((item) => itemRecord(world, item, uid))

/**
 * Months come as numbers joined by 、 and are compared whole, so 1 doesn't match 11. getMonth
 * counts from 0, hence the + 1; missing months match nothing.
 */
const isNow = (months: unknown) =>
  String(months)
    .split('、')
    .includes(String(new Date().getMonth() + 1))

function entityRecord(world: World, item: Item, uid?: number): HandbookEntity {
  const { count, wanted } = markOf(world, uid, item)
  // Price comes before the details so that theirs wins, and the other fields after them so that
  // these win. canCatch goes by the northern months, whatever hemisphere a call asks for.
  return {
    price: 0,
    ...item.details,
    id: ENTITY + item.id,
    handbookType: item.type,
    name: item.name,
    picUrl: picture(world, item),
    collected: count > 0 ? 1 : 0,
    wanted,
    canCatch: isNow(item.details.northernHemisphereMonth),
  }
}

/** All that the game says of an item. */
function detailsOf(world: World, item: Item, uid?: number): object {
  const { part, details } = item
  if (part === 'entity') return entityRecord(world, item, uid)
  if (part !== 'artWork') return details
  const hasFake = 'fakeDescription' in details
  // The fake is the same picture in another hue, and an empty address when the work has none.
  const fakePicUrl = hasFake ? picture(world, { ...item, hue: 70 }) : ''
  return { ...details, hasFake, truePicUrl: picture(world, item), fakePicUrl }
}

const itemOf = ({ fields, world }: Pick<Call, 'fields' | 'world'>) =>
  handbooks(world).items.find(({ id }) => id === Number(fields.itemId))

/**
 * Lists the groups in the order in which the items first name them. That place plus 1 is the
 * subType number that getSubType hands out and itemsAsked reads back.
 */
const groupsOf = (world: World, type: number) => [
  ...new Set(
    handbooks(world).items.flatMap((item) => (item.type === type && item.group ? [item.group] : [])),
  ),
]

/**
 * Looks in the Chinese, English and Japanese names without regard to case. A missing name counts
 * as empty text, so a search for "undefined" doesn't find it, and an empty query matches every
 * item.
 */
const isNamed = ({ name, details }: Item, query = '') =>
  [name, details.englishName, details.japaneseName].some((text) =>
    String(text ?? '')
      .toLowerCase()
      .includes(query.trim().toLowerCase()),
  )

interface ChosenTags {
  filters?: { selShows?: string[] }[]
}

/** Whether an item has one of the chosen tags of every group. */
function isTagged({ details }: Item, json = '{}') {
  const { filters = [] } = JSON.parse(json) as ChosenTags
  const own = [details.color, details.color2, details.style]
  // With two groups chosen an item needs a tag from both, but one from each is enough. A group
  // with nothing chosen doesn't narrow the list.
  return filters.every(
    ({ selShows = [] }) => selShows.length === 0 || selShows.some((tag) => own.includes(tag)),
  )
}

type AnyCall = Call<Account | undefined>

/** The items of the asked kind and group. */
const itemsAsked = ({ fields, world }: AnyCall) => {
  // A subType of 0, a missing or an unknown one finds no group, and the whole kind is returned.
  // Without a type nothing matches, because NaN equals no number.
  const group = groupsOf(world, Number(fields.type))[Number(fields.subType) - 1]
  return handbooks(world).items.filter(
    (item) => item.type === Number(fields.type) && (!group || item.group === group),
  )
}

const page = ({ fields, user, world }: AnyCall, items: Item[]) => {
  const { list, ...rest } = pageOf(items, fields.context, Number(fields.size) || 20)
  // The records show the viewer's own marks, even where the list was chosen by those of somebody
  // else.
  return { ...rest, list: list.map((item) => itemRecord(world, item, user?.uid)) }
}

const creatures = (type: number) => ({
  open({ fields, user, world }: AnyCall) {
    const all = handbooks(world).items.filter((item) => item.type === type)
    // Entities are made for the whole kind first, because the choices of places and sizes below
    // come from all rows, not just from those that pass the filters.
    const rows = all.map((item) => ({ id: item.id, item, entity: entityRecord(world, item, user?.uid) }))
    const { place, fishSize, hemisphere, month, query, getNoneCollected, getCanCatch } = fields
    const list = rows.filter(({ item, entity }) => {
      const months = [entity.northernHemisphereMonth, entity.southernHemisphereMonth]
      // Hemisphere 1 takes the northern months and 2 the southern ones; 0 or none accepts a
      // creature that is there in either.
      const asked = Number(hemisphere) ? [months[Number(hemisphere) - 1]] : months
      return (
        isNamed(item, query) &&
        (!month || asked.some((text) => text?.split('、').includes(month))) &&
        (!place || (entity.fishPlace ?? entity.bugPlace) === place) &&
        (!fishSize || entity.fishSize === fishSize) &&
        (!Number(getNoneCollected) || !entity.collected) &&
        (!Number(getCanCatch) || entity.canCatch)
      )
    })
    // Drops duplicates and the undefined values of creatures that have no place or size.
    const options = (values: (string | undefined)[]) => [
      ...new Set(values.filter((value) => value !== undefined)),
    ]
    return {
      list: list.map(({ id, entity }) => ({ id, entity })),
      placeList: options(rows.map(({ entity }) => entity.fishPlace ?? entity.bugPlace)),
      sizeList: options(rows.map(({ entity }) => entity.fishSize)),
    }
  },
})

/** Who gives an item away or looks for it, the latest first. */
function usersWith({ fields, world }: AnyCall, test: typeof gives) {
  const item = itemOf({ fields, world })
  const found = [...world.accounts.values()].flatMap((account) => {
    // An unknown item leaves mark undefined for each account, so the result is an empty list and
    // not a refusal.
    const mark = item && markOf(world, account.uid, item)
    return mark && !account.bot && test(item, mark) ? [{ ...briefRecord(account), addTime: mark.time }] : []
  })
  // Those who want an item without ever having marked it have the time 0 and come last.
  return found.sort((one, other) => other.addTime - one.addTime)
}

/** What one user gives away and another one looks for. */
const passing = (call: AnyCall, fromUid: number, toUid: number) =>
  itemsAsked(call)
    .filter(
      (item) =>
        gives(item, markOf(call.world, fromUid, item)) && wants(item, markOf(call.world, toUid, item)),
    )
    .map((item) => itemRecord(call.world, item, call.user?.uid))

export const handbook: Endpoints = {
  '/animalCrossing/handbook/fish/v2': creatures(FISH),
  '/animalCrossing/handbook/bug/v2': creatures(INSECT),
  '/animalCrossing/handbook/diveFish': creatures(MARINE_LIFE),
  '/animalCrossing/handbook/setEntityCollected'({ fields, user, world }) {
    const isCollected = Number(fields.status) === 1
    // Collecting is kept as a count of 1 or 0 on the item behind the creature, so the item lists
    // show it too.
    note(world, user.uid, Number(fields.entityId) - ENTITY, { count: isCollected ? 1 : 0 })
    return { currentEditHandbook: { entityId: Number(fields.entityId), collected: isCollected } }
  },
  '/animalCrossing/handbook/setEntityWanted': ({ fields, user, world }) =>
    note(world, user.uid, Number(fields.entityId) - ENTITY, { wanted: Number(fields.status) ? 1 : 0 }),

  '/animalCrossingItem/list': { open: (call) => ({ list: page(call, itemsAsked(call)).list }) },
  '/animalCrossingItem/listV2': {
    open(call) {
      const { fields, user, world } = call
      const isShown = STORES[Number(fields.filterStore)]
      const items = itemsAsked(call).filter(
        (item) =>
          isNamed(item, fields.query) &&
          isTagged(item, fields.superItemDetailFilterJson) &&
          (!isShown || isShown(item, markOf(world, user?.uid, item))),
      )
      // The filter has made a new array, so sorting in place leaves the stored order as it is,
      // which groupsOf needs for its numbers.
      if (fields.orderType === 'sort') items.sort((one, other) => one.name.localeCompare(other.name, 'zh'))
      return page(call, items)
    },
  },
  '/animalCrossingItem/exchangeInfoFilter': {
    // Picks the items whose full name occurs in the text of querys; without that text the page is
    // empty.
    open: (call) =>
      page(
        call,
        handbooks(call.world).items.filter(({ name }) => call.fields.querys?.includes(name)),
      ),
  },
  '/animalCrossingItem/getSubType': {
    open: ({ fields, world }) => ({
      list: groupsOf(world, Number(fields.type)).map((name, place) => ({ type: place + 1, name })),
    }),
  },
  '/animalCrossingItem/filterConfig': {
    // Each tag serves as name and value alike, since isTagged compares the chosen text with the
    // words in an item's details.
    open: () => ({
      config: tags.map(({ type, groups }) => ({
        type,
        filterConfig: Object.entries(groups).map(([name, values]) => ({
          name,
          selValues: values.map((value) => ({ name: value, value })),
        })),
      })),
    }),
  },
  '/animalCrossingItem/setItemCount'({ fields, user, world }) {
    const count = Number(fields.count)
    // NaN from a missing count isn't an integer and is refused too, while 0 is allowed and means
    // that the user has none.
    if (!Number.isInteger(count) || count < 0) refuse(STATUS.refused, '数量不正确')
    // The tag is written each time, so a call without it withdraws the offer. The wanted mark
    // stays and counts again when the count returns to 0.
    note(world, user.uid, Number(fields.itemId), { count, exchangeTag: Number(fields.exchangeTag) ? 1 : 0 })
  },
  '/animalCrossingItem/setWanted': ({ fields, user, world }) =>
    note(world, user.uid, Number(fields.itemId), { wanted: Number(fields.status) ? 1 : 0 }),
  '/animalCrossingItem/info': {
    open(call) {
      // Refused here, as the records below need an item. Its details go under a key named after
      // its part.
      const item = itemOf(call) ?? refuse(STATUS.refused, '物品不存在')
      return {
        item: {
          ...itemRecord(call.world, item, call.user?.uid),
          [item.part]: detailsOf(call.world, item, call.user?.uid),
        },
        userHaveCount: usersWith(call, gives).length,
        userWantCount: usersWith(call, wants).length,
      }
    },
  },
  '/animalCrossingItem/itemDiyStylesByNameV2': {
    open({ fields, world }) {
      const item = handbooks(world).items.find(({ name }) => name === fields.name)
      // All styles use the item's own emoji and differ only in hue, given here for each name.
      const styles = Object.entries({ 原色: 0, 深色: 40, 粉色: 300, 蓝色: 200 })
      return {
        list: item
          ? styles.map(([styleName, hue]) => ({ styleName, picUrl: picture(world, { ...item, hue }) }))
          : [],
      }
    },
  },
  '/animalCrossingItem/listItemHaveUser': {
    open: (call) => pageOf(usersWith(call, gives), call.fields.context, Number(call.fields.size) || 20),
  },
  '/animalCrossingItem/listItemWantUser': {
    open: (call) => pageOf(usersWith(call, wants), call.fields.context, Number(call.fields.size) || 20),
  },

  '/animalCrossingItem/u/{otherUid}/items': {
    open(call) {
      const isShown = STORES[Number(call.fields.filterStore)]
      // The other user's marks choose the items, while page fills in the marks of whoever looks.
      const of = Number(call.params.otherUid)
      return page(
        call,
        itemsAsked(call).filter((item) => !isShown || isShown(item, markOf(call.world, of, item))),
      )
    },
  },
  '/animalCrossingItem/listItem4CanExchangeIDontHave'(call) {
    const { fields, world } = call
    // The second user only has to lack the item, not to want it, so this can list more than
    // exchangeInfo does for the same two users.
    const items = itemsAsked(call).filter(
      (item) =>
        gives(item, markOf(world, Number(fields.canExchangeUid), item)) &&
        markOf(world, Number(fields.donHaveUid), item).count === 0,
    )
    return page(call, items)
  },
  '/animalCrossingItem/listItem4WantIHave'(call) {
    const { fields, world } = call
    // Having one is enough here, even if it is the only one or not on offer, unlike the test in
    // gives.
    const items = itemsAsked(call).filter(
      (item) =>
        wants(item, markOf(world, Number(fields.wantUid), item)) &&
        markOf(world, Number(fields.haveUid), item).count > 0,
    )
    return page(call, items)
  },
  '/animalCrossingItem/exchangeInfo'(call) {
    const otherUid = Number(call.fields.otherUid)
    return {
      iHaveOtherWantList: passing(call, call.user.uid, otherUid),
      otherHaveIWantList: passing(call, otherUid, call.user.uid),
    }
  },
  /** What the user's own post offers and asks for. */
  '/animalCrossingItem/myExchangeInfo'(call) {
    const { user, world } = call
    // Takes either rule, as gives and wants have the same shape, and applies it to the user's own
    // marks. The result isn't cut into pages.
    const those = (test: typeof gives) =>
      itemsAsked(call)
        .filter((item) => test(item, markOf(world, user.uid, item)))
        .map((item) => itemRecord(world, item, user.uid))
    return { exchangeInfo: { iHaveOtherWantList: those(gives), otherHaveIWantList: those(wants) } }
  },

  '/animalCrossingItem/userPageStatistic': {
    open({ fields, world }) {
      const { items } = handbooks(world)
      const uid = Number(fields.otherUid)
      const statistic = kinds.map(({ type, name }) => {
        const ofKind = items.filter((item) => item.type === type)
        // Counts the different items that somebody has, so three of one item still add 1 to
        // myCount.
        const own = ofKind.filter((item) => markOf(world, uid, item).count > 0)
        return { type, name, myCount: own.length, totalCount: ofKind.length }
      })
      // Villagers aren't among the handbook's items, so their row is made from villageOf and put
      // after the kinds.
      const village = { type: 6, name: '村民', myCount: villageOf(world, uid).size, totalCount: 10 }
      return { statistic: [...statistic, village] }
    },
  },
  '/animalCrossingItem/users/@me/ac-data/cleanup'({ user, world }) {
    // Empties the stored map itself, so every item falls back to NO_MARK, and the kinds in
    // COLLECTED count as wanted again.
    marksOf(world, user.uid).clear()
    villageOf(world, user.uid).clear()
  },
}
