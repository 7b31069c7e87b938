/*
 * Serves a wall of digital collectibles: the projects an island shows, their items with holders
 * and likes, and search over them. `wall` generates all items once per world; afterwards only
 * likes, the projects shown and those waiting change. Who holds an item is answered relative to
 * the island in the call, so the same item can look different on two islands. Lists of projects
 * and likes are paged by the last id seen, search by page number.
 */
import type {
  NftDetail,
  NftListItem,
  NftOwner,
  NftProperty,
  ProjectRelation,
} from '../../../app/gadget/nft_wall/api'
import { STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { islandOf } from '../lookup'
import type { Account } from '../types'
import { perWorld, type World } from '../world'

/**
 * What `ownerOf` says about a holder; only `member` comes with a name.
 */
const HOLDER = { member: 1, notJoined: 2, hidden: 3 }
/**
 * Filters of the search. They can be combined, and an item then has to meet all that are named.
 */
const STATE = { heldHere: 1, liked: 2, mine: 3 }
const BY_LIKES = 2
const RELATION = { waiting: 1, done: 2 }
const HOUR = 3_600_000

const PLATFORMS = [
  { id: 1, name: 'moyu', displayName: '摸鱼数藏' },
  { id: 2, name: 'xinghe', displayName: '星河藏馆' },
]
/** Each with the kind of its pictures and how many collectibles it has. */
const PROJECTS = [
  { id: 31, plat: 'moyu', name: '深海来信', issuer: '摸鱼工作室', kind: 'avatar', count: 16 },
  { id: 22, plat: 'moyu', name: '像素山海：第一季精怪图鉴', issuer: '山海编辑部', kind: 'banner', count: 12 },
  { id: 13, plat: 'xinghe', name: '星舰乘员证', issuer: '星河造船厂', kind: 'photo', count: 12 },
]
/**
 * A value's id is the property's id times ten plus its place: the third value of property 1 is 12,
 * the first of property 2 is 20. This keeps ids apart as long as no property has more than ten
 * values.
 */
const PROPERTIES = [
  { id: 1, name: '背景', values: ['晨雾', '暖阳', '极光'] },
  { id: 2, name: '表情', values: ['发呆', '微笑', '惊讶', '沉睡'] },
]

/**
 * One collectible; everything but `likes` stays as generated.
 */
interface Nft {
  nftId: number
  projectId: number
  no: number
  name: string
  image: string
  /** Nobody for a holder who hides. */
  holder?: number
  /**
   * One value id per property, in the scheme described at `PROPERTIES`.
   */
  values: number[]
  likes: { id: number; uid: number; createTime: number }[]
}

const wall = perWorld((world) => {
  const people = [...world.accounts.values()].filter(({ bot }) => !bot).map(({ uid }) => uid)
  const nfts = PROJECTS.flatMap(({ id, name, kind, count }, place) =>
    Array.from({ length: count }, (_, index): Nft => {
      // Gives between 0 and 13 likes, depending on the index: index 2 gets 10, index 3 gets 15 %
      // 14 = 1. The first two people are left out, and there can't be more likes than people
      // remaining.
      const likes = people.slice(2, 2 + ((index * 5) % 14))
      // The first item of project 31 becomes 31001. Every fifth item has no visible holder. Values
      // rotate with the index: index 4 of the second project gets 10 + 5 % 3 = 12 and 20 + 5 % 4 =
      // 21. Likes are five hours apart, newest first.
      return {
        nftId: id * 1000 + index + 1,
        projectId: id,
        no: index + 1,
        name: `${name.split('：')[0]}`,
        image: `${world.origin}/picture/${kind === 'banner' ? 'sticker' : kind}/${id}${index}.svg`,
        holder: index % 5 === 4 ? undefined : people[(index * 3 + place) % people.length],
        values: PROPERTIES.map((property) => property.id * 10 + ((index + place) % property.values.length)),
        likes: likes.map((uid, ago) => ({
          id: world.nextNumber(),
          uid,
          createTime: Date.now() - (ago + 1) * 5 * HOUR,
        })),
      }
    }),
  )
  // `shown` goes by island id; entries of `waiting` join island and project id with a hyphen.
  return {
    nfts,
    /** The projects on each island's wall; those in `waiting` are still being fetched. */
    shown: new Map([[1001, new Set([31])]]),
    waiting: new Set<string>(),
  }
})

/**
 * The empty set for an island without an entry isn't stored, so adding to it would be lost;
 * `relate` works on a copy and sets that.
 */
const shownIn = (world: World, islandId: number) => wall(world).shown.get(islandId) ?? new Set<number>()
/** The next entries after the one that the client has seen last. */
function after<T extends { id: number }>(rows: T[], { lastId, size }: Record<string, string>) {
  // A missing or unknown `lastId` gives -1 + 1 = 0 and so starts at the beginning. If the last one
  // seen is at index 1, the page begins at index 2.
  const start = rows.findIndex(({ id }) => id === Number(lastId)) + 1
  return { items: rows.slice(start, start + (Number(size) || 12)) }
}

type Asked = Call<Account | undefined>
const nftOf = ({ fields, world }: Pick<Asked, 'fields' | 'world'>) =>
  wall(world).nfts.find(({ nftId }) => nftId === Number(fields.nftId)) ?? refuse(STATUS.refused, '藏品不存在')

const isHeldHere = (call: Asked, { holder = 0 }: Nft) => islandOf(call).members.has(holder)
/**
 * Without a user nothing is liked, as undefined equals no uid.
 */
const isLiked = ({ user }: Asked, { likes }: Nft) => likes.some(({ uid }) => uid === user?.uid)

/**
 * Tells only as much about the holder as the island may know: nothing for a hidden one, only the
 * status for somebody who isn't a member, and name and picture for a member.
 */
function ownerOf(call: Asked, nft: Nft): NftOwner {
  const like = isLiked(call, nft)
  if (!nft.holder) return { status: HOLDER.hidden, like }
  if (!isHeldHere(call, nft)) return { status: HOLDER.notJoined, like }
  const { uid: userId, nickName, avatarUrl: avatar } = call.world.accounts.get(nft.holder)!
  return { status: HOLDER.member, userId, nickName, avatar, like }
}
const listRecord = (call: Asked, nft: Nft): NftListItem => ({
  nftId: nft.nftId,
  no: nft.no,
  name: nft.name,
  image: nft.image,
  likeCount: nft.likes.length,
  owner: ownerOf(call, nft),
})

/** All values of a project's properties, or the one that a collectible has of each. */
function propertiesOf({ fields, world }: Asked): NftProperty[] {
  // An `nftId` wins over `projectId`: the project is then the item's own, and the values are cut
  // down to those it has.
  const own = fields.nftId ? nftOf({ fields, world }) : undefined
  const projectId = own?.projectId ?? Number(fields.projectId)
  const nfts = wall(world).nfts.filter((nft) => nft.projectId === projectId)
  return PROPERTIES.map(({ id, name, values }) => {
    const all = values.map((value, place) => {
      // Counted over the whole project, even when the question is about one item.
      const holders = nfts.filter((nft) => nft.values.includes(id * 10 + place)).length
      // The last one is a rare thing.
      const share = place === values.length - 1 ? 0.25 : Math.round((holders / nfts.length) * 100)
      // The rarity is a percentage times a million. In project 31, value 10 is on 6 of 16 items,
      // which is 37.5 percent, rounded to 38 and sent as 38000000. The last value's fixed share
      // becomes 250000.
      return { id: id * 10 + place, name: value, rarity: share * 1_000_000 }
    })
    // `count` stays the number of all values, even if `subs` holds just the item's own.
    return {
      id,
      name,
      count: values.length,
      subs: all.filter((value) => !own || own.values.includes(value.id)),
    }
  })
}

export const collectionWall: Endpoints = {
  '/chain/nft/plats': { open: () => ({ plats: PLATFORMS }) },
  '/island/v1/nft/project/list': {
    open({ fields, world }) {
      const shown = shownIn(world, Number(fields.islandId))
      // `own` is set before the filter because `related` selects by it; any text in `related` that
      // isn't empty turns this on.
      const projects = PROJECTS.map(({ id, plat, name, issuer, kind }) => ({
        id,
        plat,
        name,
        issuer,
        cover: `${world.origin}/picture/${kind}/${id}.svg`,
        own: shown.has(id),
      })).filter(({ plat, own }) => (!fields.plat || plat === fields.plat) && (!fields.related || own))
      return after(projects, fields)
    },
  },
  '/island/v1/nft/project/relate'(call) {
    const { fields, user, world } = call
    const { id, uid } = islandOf(call)
    if (uid !== user.uid) refuse(STATUS.noPermission, '没有权限')
    // Works on a copy, so that projects that can't be parsed leave the wall as it was. With
    // `reset` the copy starts empty, and a project shown before then counts as new.
    const shown = new Set(fields.reset === 'true' ? [] : shownIn(world, id))
    for (const project of JSON.parse(fields.projects ?? '[]') as ProjectRelation[]) {
      // Only a project that wasn't shown yet has to wait; naming one again changes nothing.
      if (project.relate && !shown.has(project.id)) wall(world).waiting.add(`${id}-${project.id}`)
      shown[project.relate ? 'add' : 'delete'](project.id)
    }
    wall(world).shown.set(id, shown)
  },
  /** A new project is there at the second question. */
  '/island/v1/nft/project/relate/state'(call) {
    const { id } = islandOf(call)
    const ids = JSON.parse(call.fields.projects ?? '[]') as number[]
    return Object.fromEntries(
      ids.map((project) => {
        // `delete` tells whether the entry was there, so the first question gets `waiting` and
        // removes it, and the next gets `done`. A project that was not waiting is `done` at once.
        const isWaiting = wall(call.world).waiting.delete(`${id}-${project}`)
        return [project, { state: isWaiting ? RELATION.waiting : RELATION.done }]
      }),
    )
  },

  '/island/v1/nft/search': {
    open(call) {
      const { fields, user, world } = call
      // Both lists come as JSON text; a missing or empty one means no filter.
      const [states, properties] = [fields.states, fields.properties].map(
        (text) => JSON.parse(text || '[]') as number[],
      ) as [number[], number[]]
      // Kept apart from `found`, since the counts in the answer cover the whole project, not just
      // the hits.
      const project = wall(world).nfts.filter(({ projectId }) => projectId === Number(fields.projectId))
      // The text is sought in name and number together, so "1" finds number 1 as well as 10 to 16.
      // Of the properties, a single matching value is enough.
      const found = project.filter(
        (nft) =>
          `${nft.name} ${nft.no}`.includes(fields.name ?? '') &&
          (!states.includes(STATE.heldHere) || isHeldHere(call, nft)) &&
          (!states.includes(STATE.liked) || isLiked(call, nft)) &&
          (!states.includes(STATE.mine) || (nft.holder !== undefined && nft.holder === user?.uid)) &&
          (!properties.length || nft.values.some((value) => properties.includes(value))),
      )
      // `found` is a new array, so this doesn't reorder the wall. Any other `sort` keeps the order
      // of the numbers.
      if (Number(fields.sort) === BY_LIKES) found.sort((one, other) => other.likes.length - one.likes.length)
      // Pages count from 1: page 2 of size 10 takes the entries at 10 to 19.
      const [page, size] = [Number(fields.pn) || 1, Number(fields.ps) || 10]
      return {
        nftProject: {
          count: project.length,
          ownedCount: project.filter((nft) => isHeldHere(call, nft)).length,
        },
        items: found.slice((page - 1) * size, page * size).map((nft) => listRecord(call, nft)),
      }
    },
  },
  '/island/v1/nft/info': {
    open(call): NftDetail {
      const nft = nftOf(call)
      // The detail calls the picture `imgUrl` where the list says `image`; the rest is shared with
      // the list.
      const { nftId, image: imgUrl, ...record } = listRecord(call, nft)
      return { ...record, imgUrl, source: nft.no % 3 ? `https://nft.partner.example/${nftId}` : '' }
    },
  },
  '/island/v1/nft/properties': { open: (call) => ({ items: propertiesOf(call) }) },
  '/island/v1/nft/like'(call) {
    const { fields, user, world } = call
    const nft = nftOf(call)
    // The user's earlier like is taken out in both cases, so liking twice leaves one like, with a
    // new id and time. It goes in front, which keeps the newest first.
    const others = nft.likes.filter(({ uid }) => uid !== user.uid)
    const own = { id: world.nextNumber(), uid: user.uid, createTime: Date.now() }
    nft.likes = fields.unlike === 'true' ? others : [own, ...others]
  },
  '/island/v1/nft/like/list': {
    open(call) {
      // The like's own id goes along because it is the cursor for the next page.
      const rows = nftOf(call).likes.map(({ id, uid: userId, createTime }) => {
        const { nickName, avatarUrl: imgUrl } = call.world.accounts.get(userId)!
        return { id, userId, nickName, imgUrl, createTime }
      })
      return after(rows, call.fields)
    },
  },
}
