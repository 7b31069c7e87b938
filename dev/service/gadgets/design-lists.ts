/*
 * Keeps furnishing lists per world and answers the calls that browse, edit, like and collect them.
 * Twelve planned lists are seeded with authors, likes and entries drawn from the handbook's items.
 * Browsing calls filter the shared array, page it and turn each list into a record for the viewer;
 * editing calls go through ownList, which lets only the author past. The array's order is the
 * order shown, so creating a list or moving it to the top puts it at the front. Handlers under
 * open may run without a user.
 */
import type {
  DesignItem,
  DesignList,
  DesignListItem,
  DesignListTags,
} from '../../../app/gadget/design_list/api'
import { STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { pageOf } from '../paging'
import type { Account } from '../types'
import { perWorld, type World } from '../world'
import { itemRecords } from './handbook'

/**
 * likes and collectors hold uids and stay on the server; callers receive only their sizes and
 * whether the viewer is among them.
 */
interface StoredList extends Pick<DesignList, 'id' | 'uid' | 'title'> {
  coverUrl: string
  imgUrls: string
  description: string
  tags: string
  clickCount: number
  likes: Set<number>
  collectors: Set<number>
  /** The entries, by their own ids, with what they hold. */
  entries: { id: number; itemId: number }[]
}

const TAGS: DesignListTags = {
  styles: ['田园', '日式', '欧式', '童话', '赛博', '极简'],
  scenes: ['入口', '海滩', '瀑布', '夜市', '露营地', '图书馆', '墓园'],
  season: ['春', '夏', '秋', '冬'],
}

/** Title, tags and introduction. */
const PLANS = `
入口的鲜花小路|田园,入口,春|从机场出来就能看见的花墙，木栅栏和路灯交错着放。
夏夜海边电影院|海滩,夏|投影仪对着大海，椅子不要摆得太整齐。晚上八点以后最好看。
山顶的露天温泉|日式,瀑布,冬|
周末夜市一条街|夜市,赛博|八个摊位，每个摊位两件主物品，灯笼挂满。走道留三格宽，不然会卡住客人。
森林里的迷你图书馆|童话,图书馆,秋|
只用白色家具的客厅|极简|适合不知道从哪里开始的人。
瀑布后面的秘密花园|瀑布,童话|要先把悬崖修成两层，再用灌木挡住入口。
秋天的露营地|露营地,秋|篝火、帐篷和一张吊床就够了。
蘑菇森林的下午茶|童话,秋|
欧式墓园与玫瑰|欧式,墓园|
雪地里的小火车站|冬|月台用木地板铺，站牌自己画。
海盗船长的沙滩酒馆|海滩,夏|木桶越多越好。`
  .trim()
  .split('\n')

/**
 * Everything is derived from a list's place, so the seed varies without chance. Lists and entries
 * draw their ids from the same world counter.
 */
const lists = perWorld((world) => {
  const uids = [...world.accounts.keys()]
  const items = itemRecords(world)
  const picture = (name: string) => `${world.origin}/animal_crossing_mp/listing/cover-${name}.png`
  return PLANS.map((plan, place): StoredList => {
    // The parts are title, tags and description in that order; a row ending in a bar has an empty
    // description.
    const [title = '', tags = '', description = ''] = plan.split('|')
    return {
      id: world.nextNumber(),
      uid: uids[place % 4 === 0 ? 0 : place % uids.length]!,
      title,
      tags,
      description,
      coverUrl: place % 6 === 5 ? '' : picture(`${place}`),
      imgUrls: place % 3 === 0 ? JSON.stringify([picture(`${place}-b`), picture(`${place}-c`)]) : '',
      clickCount: 900 - place * 61,
      likes: new Set(uids.slice(place % 5, 5 + (place % 4))),
      collectors: new Set(uids.filter((_, at) => (at + place) % 4 === 0)),
      entries: items
        .filter((_, at) => (at + place) % 5 === 0)
        .map((item) => ({ id: world.nextNumber(), itemId: item.id })),
    }
  })
})

/**
 * Builds what one viewer sees of a list. The author's account must exist, and without a viewer
 * liked, collected and followed are false.
 */
function listRecord(world: World, list: StoredList, viewer?: Account): DesignList {
  const { likes, collectors, entries, ...fields } = list
  const { nickName, avatarUrl, uid } = world.accounts.get(list.uid)!
  // Ids of the items the viewer has at least one of; hadItemCount counts the entries found among
  // them.
  const owned = new Set(
    itemRecords(world, viewer?.uid)
      .filter(({ count }) => count)
      .map(({ id }) => id),
  )
  return {
    ...fields,
    nickName,
    avatarUrl,
    liked: likes.has(viewer?.uid ?? 0),
    countLike: likes.size,
    collected: collectors.has(viewer?.uid ?? 0),
    collectedCount: collectors.size,
    followed: Boolean(viewer?.follows.includes(uid)),
    sharedCount: collectors.size % 3,
    itemCount: entries.length,
    hadItemCount: entries.filter(({ itemId }) => owned.has(itemId)).length,
  }
}

type AnyCall = Call<Account | undefined>

/**
 * A missing or non-numeric listId becomes NaN, which equals no id, so it is refused like an
 * unknown one.
 */
const listOf = ({ world, params }: Pick<AnyCall, 'world' | 'params'>) =>
  lists(world).find(({ id }) => id === Number(params.listId)) ?? refuse(STATUS.refused, '清单不存在')
/**
 * Checks existence first and authorship second, before the caller changes anything.
 */
function ownList(call: Call): StoredList {
  const list = listOf(call)
  return list.uid === call.user.uid ? list : refuse(STATUS.noPermission, '没有权限')
}

/**
 * Filtering comes before paging, so pages are cut from the matching lists only. A size that is
 * missing, zero or not a number becomes 20.
 */
function page({ fields, world, user }: AnyCall, isShown: (list: StoredList) => boolean) {
  const { list, ...rest } = pageOf(lists(world).filter(isShown), fields.context, Number(fields.size) || 20)
  return { ...rest, list: list.map((one) => listRecord(world, one, user)) }
}
/**
 * Set.delete tells whether the uid was there: if so it is now gone, otherwise it is added. Calling
 * twice restores the first state.
 */
const flip = (marks: Set<number>, uid: number) => void (marks.delete(uid) || marks.add(uid))

export const designLists: Endpoints = {
  '/animalCrossingDesignList/tags': { open: () => TAGS },
  '/animalCrossingDesignList/squareV2': { open: (call) => page(call, () => true) },
  '/animalCrossingDesignList/search': {
    // Tags and title are searched as one text, so 海滩 finds lists by either. Without a query the
    // empty text matches every list.
    open: (call) => page(call, ({ tags, title }) => `${tags},${title}`.includes(call.fields.query ?? '')),
  },
  '/animalCrossingDesignList/list': {
    // Without a userId this compares with NaN and the page is empty.
    open: (call) => page(call, ({ uid }) => uid === Number(call.fields.userId)),
  },
  '/animalCrossingDesignList/collectList': {
    open: (call) => page(call, ({ collectors }) => collectors.has(Number(call.fields.userId))),
  },
  '/animalCrossingDesignList/create'({ fields, user, world }) {
    if (!fields.title) refuse(STATUS.refused, '清单名称不能为空')
    const made: StoredList = {
      id: world.nextNumber(),
      uid: user.uid,
      title: fields.title!,
      coverUrl: '',
      imgUrls: '',
      description: '',
      tags: '',
      clickCount: 0,
      likes: new Set(),
      collectors: new Set(),
      entries: [],
    }
    // New lists go to the front, where the square and the author's own page show them first.
    lists(world).unshift(made)
    return { designList: listRecord(world, made, user) }
  },
  '/animalCrossingDesignList/{listId}/info': {
    open: (call) => ({ designList: listRecord(call.world, listOf(call), call.user) }),
  },
  '/animalCrossingDesignList/{listId}/update'(call) {
    // All five fields are written each time, so one left out of the call is emptied, not kept.
    const { title = '', coverUrl = '', imgUrls = '', description = '', tags = '' } = call.fields
    Object.assign(ownList(call), { title, coverUrl, imgUrls, description, tags })
  },
  '/animalCrossingDesignList/{listId}/delete'(call) {
    const all = lists(call.world)
    // ownList returns an object from this same array, so indexOf finds it and splice removes
    // exactly that list.
    all.splice(all.indexOf(ownList(call)), 1)
  },
  '/animalCrossingDesignList/{listId}/topMyList'(call) {
    const all = lists(call.world)
    const list = ownList(call)
    // The list is taken out before it is put in front, or it would stand in the array twice.
    all.splice(all.indexOf(list), 1)
    all.unshift(list)
  },
  '/animalCrossingDesignList/{listId}/like': (call) => flip(listOf(call).likes, call.user.uid),
  '/animalCrossingDesignList/{listId}/collect': (call) => flip(listOf(call).collectors, call.user.uid),
  '/animalCrossingDesignList/{listId}/click': { open: (call) => void listOf(call).clickCount++ },
  '/animalCrossingDesignList/{listId}/listItem': {
    open(call) {
      const { fields, user, world } = call
      // Items are read for the viewer, so count is the viewer's own number of each item.
      const items = new Map(itemRecords(world, user?.uid).map((item) => [item.id, item]))
      const rows = listOf(call).entries.map(({ id, itemId }): DesignListItem => {
        // Entries must refer to known items; addItem checks this before it stores one.
        const { name, type, style, picUrl, count } = items.get(itemId)!
        return { id, itemId, name, type, style, picUrl, count }
      })
      // Sorting has to happen before paging, or only the rows within a page would be in order.
      // Other values keep the order in which entries were added.
      if (fields.orderByType === '2') rows.sort((one, other) => one.name.localeCompare(other.name, 'zh'))
      return pageOf(rows, fields.context, Number(fields.size) || 20)
    },
  },
  '/animalCrossingDesignList/listItem/{entryId}/delete'({ params, user, world }) {
    const isGone = ({ id }: { id: number }) => id === Number(params.entryId)
    // The call names only the entry, so its list is searched for. An unknown entry leaves list
    // undefined, which fails the author check below and is refused the same way.
    const list = lists(world).find(({ entries }) => entries.some(isGone))
    if (list?.uid !== user.uid) return refuse(STATUS.noPermission, '没有权限')
    list.entries = list.entries.filter((entry) => !isGone(entry))
  },
  '/animalCrossingDesignList/searchItem': {
    open({ fields, world }) {
      const found = itemRecords(world)
        .filter(({ name }) => name.includes(fields.query ?? ''))
        .map(({ id, name, type, style, picUrl }): DesignItem => ({ id, name, type, style, picUrl }))
      return pageOf(found, fields.context, Number(fields.size) || 20)
    },
  },
  '/animalCrossingDesignList/{listId}/addItem'(call) {
    const itemId = Number(call.fields.itemId)
    // The item is looked up before the list, so an unknown item is refused without touching any
    // list. The entry gets an id of its own, by which it is later deleted.
    if (!itemRecords(call.world).some(({ id }) => id === itemId)) refuse(STATUS.refused, '物品不存在')
    ownList(call).entries.push({ id: call.world.nextNumber(), itemId })
  },
}
