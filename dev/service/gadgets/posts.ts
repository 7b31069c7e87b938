/*
 * Keeps a world's posts and comments in memory and answers the feed addresses from them. Seed
 * plans fill both lists first; handlers then look a row up, check rights, change the lists, and
 * build replies through `postRecord` and `commentRecord`. Names, like counts and comment counts
 * are worked out for each reply, so they follow the current state. Deleting puts new arrays in
 * place of the old ones, so code must read them through `circle(world)` again rather than hold on
 * to them.
 */
import type { FeedComment, FeedPost } from '../../../app/gadget/runtime/api'
import { PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { may } from '../permissions'
import { pictureUrl } from '../posts'
import { briefRecord, facesIn, flag } from '../records'
import { feedPlans, SMALL_TALK, type FeedPlan } from '../seed/feeds'
import type { Account, Island } from '../types'
import { perWorld, type World } from '../world'

const ISLAND = 1001
const HOUR = 3_600_000
const VIDEO = 3
const EDITOR = '七海Nana'
const LATEST_REPLIES = 3

export interface KeptPost extends Pick<
  FeedPost,
  'id' | 'uid' | 'islandId' | 'createTime' | 'type' | 'content'
> {
  /** What the service only hands on. */
  details: Partial<FeedPost>
  /**
   * Uids of the accounts that like the post. Being a set, it counts an account once, and its size
   * is the count shown.
   */
  likes: Set<number>
}

interface KeptComment extends Pick<FeedComment, 'id' | 'uid' | 'createTime' | 'content'> {
  postId: number
  /** The comment that a reply stands under, and the reply that it answers. */
  parentId?: number
  /**
   * Unset when a reply answers the top comment itself; set only when it answers another reply,
   * whose author is then named.
   */
  repliedId?: number
}

type Written = Partial<FeedPost> & { uid: number }

export const MOVING = 10
const isToldToAll = ({ type, islandId }: KeptPost) => type === MOVING && !islandId

function newPost(world: World, written: Written): KeptPost {
  // Defaults replace only undefined fields. Whatever is not named here falls into `details`, which
  // `postRecord` later spreads into the reply.
  const { uid, islandId = 0, createTime = Date.now(), type = 1, content = '', ...details } = written
  const id = world.nextNumber()
  // `canForward` stands before the spread, so a value in `details` overrides the 1.
  return {
    id,
    uid,
    islandId,
    createTime,
    type,
    content,
    details: { canForward: 1, ...details },
    likes: new Set(),
  }
}

function seeded(world: World, island: Island, plan: FeedPlan): KeptPost {
  const { type = 1, related, turnipPrice, pictures = [], likes } = plan
  // A name with a leading slash is a path on the world's own origin; other names go through
  // `pictureUrl`.
  const picture = (name: string) => (name.startsWith('/') ? world.origin + name : pictureUrl(world, name))
  // Spreading a false or undefined condition adds no keys, so the video, related and turnip fields
  // exist only on posts whose plan calls for them.
  const post = newPost(world, {
    uid: world.accountByName(plan.author).uid,
    islandId: island.id,
    createTime: Date.now() - plan.hoursAgo * HOUR,
    type,
    content: plan.text,
    imageUrls: JSON.stringify(pictures.map(picture)),
    ...(type === VIDEO && {
      resourceUrl: `${world.origin}/assets/ResChannelIntro.webm`,
      coverUrl: picture('环岛'),
    }),
    isEditorRecommend: flag(plan.isRecommended),
    canForward: flag(!plan.isKept),
    ...(related && {
      relatedExchangeId: related.id,
      relatedContent: related.text,
      relatedImageUrl: picture(related.picture),
    }),
    ...(turnipPrice && { animalCrossingStockPrice: { price: turnipPrice } }),
  })
  // The last `likes` members like the post, or all of them if there are fewer. The check for zero
  // matters: `slice(-0)` would return the whole list.
  post.likes = new Set(likes ? [...island.members.keys()].slice(-likes) : [])
  return post
}

/** All posts and comments, the oldest first. */
const circle = perWorld((world) => {
  const island = world.islands.get(ISLAND)!
  const people = [...island.members.keys()].filter((uid) => !world.accounts.get(uid)?.bot)
  // Thirty filler posts, with authors and texts taken in turn. They are 50 hours old at place 0
  // and 311 at place 29 (50 + 29 * 9).
  const older = Array.from({ length: 30 }, (_, place): FeedPlan => {
    const author = world.accounts.get(people[place % people.length]!)!.nickName
    return { author, hoursAgo: 50 + place * 9, text: SMALL_TALK[place % SMALL_TALK.length] }
  })
  const comments: KeptComment[] = []
  // `older` runs from recent to old, so the joined list is reversed before posts take their
  // numbers and their places in the stored order.
  const posts = [...feedPlans, ...older].toReversed().map((plan) => {
    const post = seeded(world, island, plan)
    const say = (author: string, content: string, more: Partial<KeptComment> = {}) => {
      const uid = world.accountByName(author).uid
      // Minutes after the post come from the count of comments in the whole circle: with 23
      // already there, 23 % 20 gives 3 minutes. The cap keeps a comment under a very recent post
      // out of the future. These times can wrap within one post, so comment paging goes by id
      // instead.
      const createTime = Math.min(Date.now(), post.createTime + (comments.length % 20) * 60_000)
      const comment = { id: world.nextNumber(), uid, postId: post.id, createTime, content, ...more }
      comments.push(comment)
      return comment
    }
    for (const { author, text, replies = [] } of plan.comments ?? []) {
      const { id: parentId } = say(author, text)
      const said: KeptComment[] = []
      for (const reply of replies) {
        // `to` is an index into the replies already said under the same comment, so a reply can
        // point only backwards.
        const repliedId = reply.to === undefined ? undefined : said[reply.to]?.id
        said.push(say(reply.author, reply.text, { parentId, repliedId }))
      }
    }
    return post
  })
  return { posts, comments }
})

/**
 * The live array, valid until the next deletion replaces it.
 */
export const postsIn = (world: World): KeptPost[] => circle(world).posts

const islandOfPost = (world: World, { islandId }: KeptPost) => world.islands.get(islandId)

/** Somebody as others see them there; a post without an island is written by the account itself. */
function author(world: World, island: Island | undefined, uid: number) {
  if (!island) {
    const { nickName = '已注销用户', avatarUrl = '' } = world.accounts.get(uid) ?? {}
    return { uid, nickName, avatarUrl }
  }
  const { nickName, avatarUrl, color, fancyColor } = facesIn(world, island, uid)
  return { uid, nickName, avatarUrl, maxLevelIslandIdentityGroup: color ? { color, fancyColor } : null }
}

/**
 * The default 0 stands in for a viewer who is not signed in.
 */
function postRecord(world: World, post: KeptPost, viewerUid = 0): FeedPost {
  const { details, likes, ...fields } = post
  const island = islandOfPost(world, post)
  // The order of the spreads matters: author data and counts come after `details`, so the computed
  // values win over stored ones. `countComment` leaves out replies, which are counted on their
  // parent comment.
  return {
    ...fields,
    ...details,
    ...author(world, island, post.uid),
    islandTitle: island?.title,
    liked: flag(likes.has(viewerUid)),
    countLike: likes.size,
    countComment: circle(world).comments.filter(({ postId, parentId }) => postId === post.id && !parentId)
      .length,
  }
}

function commentRecord(world: World, comment: KeptComment): FeedComment {
  const { comments, posts } = circle(world)
  const { parentId, repliedId, ...fields } = comment
  const post = posts.find(({ id }) => id === comment.postId)
  const island = post && islandOfPost(world, post)
  // Finds nothing if the answered reply has since been deleted; the name is then empty, while the
  // reply itself stays.
  const answered = comments.find(({ id }) => id === repliedId)
  // The recursion below ends after one level, because replies hang under a top comment and never
  // under another reply.
  const replies = comments.filter((one) => one.parentId === comment.id)
  return {
    ...fields,
    ...author(world, island, comment.uid),
    parentCommentId: parentId ?? 0,
    repliedNickName: answered ? author(world, island, answered.uid).nickName : '',
    recentlySubComment: replies.slice(0, LATEST_REPLIES).map((reply) => commentRecord(world, reply)),
    countSubComment: replies.length,
    type: post?.type,
  }
}

/** A page behind the last row given, whatever was added or deleted meanwhile; `keyOf` grows along the list. */
function pageAfter<T>(rows: T[], { context, size }: Record<string, string>, keyOf: (row: T) => number) {
  // Only rows with a key above the context remain. With keys 1 to 25 and size 10, the first page
  // ends with context "10", the next with "20", and the third holds 21 to 25 with an empty
  // context. A missing or zero size means 10.
  const left = context ? rows.filter((row) => keyOf(row) > Number(context)) : rows
  const list = left.slice(0, Number(size) || 10)
  const hasMore = list.length < left.length
  return { list, hasMore, context: hasMore ? String(keyOf(list.at(-1)!)) : '' }
}

type Viewed = Pick<Call<Account | undefined>, 'world' | 'fields' | 'user'>

/** A page of the posts that fit, the newest first, as the boards and lists of all gadget pages have them. */
export function pageOfPosts({ world, fields, user }: Viewed, fits: (post: KeptPost) => boolean) {
  const fitting = circle(world).posts.filter(fits)
  const newestFirst = fitting.toSorted((one, other) => other.createTime - one.createTime)
  // Negated times grow from newest to oldest, as `pageAfter` needs. For times 300, 200 and 100, a
  // context of "-200" leaves just the post of 100.
  const { list, ...page } = pageAfter(newestFirst, fields, ({ createTime }) => -createTime)
  return { ...page, list: list.map((post) => postRecord(world, post, user?.uid)) }
}

/** Somebody writes a post; other subjects have theirs in the circle as well. */
export function writePost(world: World, written: Written): KeptPost {
  const post = newPost(world, written)
  circle(world).posts.push(post)
  return post
}

/**
 * A missing id becomes NaN, which equals no row's id, so it is refused like an unknown one.
 * Callers use the result directly and rely on `refuse` not returning.
 */
const named = <T extends { id: number }>(rows: T[], id: string | undefined, refusal: string) =>
  rows.find((row) => row.id === Number(id)) ?? refuse(STATUS.refused, refusal)
const postOf = ({ world, params, fields }: Pick<Call, 'world' | 'params' | 'fields'>) =>
  named(circle(world).posts, params.postId ?? fields.postId, '动态不存在')
const commentOf = ({ world, params }: Call) => named(circle(world).comments, params.commentId, '评论不存在')

/**
 * The author or the owner of the post's island. A post without an island has only its author.
 */
const owns = ({ user, world }: Call, post: KeptPost) =>
  post.uid === user.uid || islandOfPost(world, post)?.uid === user.uid
export const isEditor = ({ nickName }: Account) => nickName === EDITOR
/**
 * Being the author is not enough here, unlike in `owns`. Without an island, only the editor
 * qualifies.
 */
const isModerator = ({ user, world }: Call, post: KeptPost) => {
  const island = islandOfPost(world, post)
  return isEditor(user) || (island !== undefined && may(island, user.uid, PERMISSION.MANAGE_MESSAGES))
}

/**
 * The right is checked before anything changes. The post's comments go with it, or they could
 * still be found by their own id.
 */
function takeOut(call: Call, mayDo: typeof owns) {
  const post = postOf(call)
  if (!mayDo(call, post)) refuse(STATUS.noPermission, '没有权限')
  const kept = circle(call.world)
  kept.posts = kept.posts.filter((one) => one !== post)
  kept.comments = kept.comments.filter(({ postId }) => postId !== post.id)
}

/**
 * Optional form fields that a new post copies, as an empty string when absent. Other fields are
 * not passed on, so a form cannot set `isEditorRecommend`, for example.
 */
const HANDED_ON = ['imageUrls', 'resourceUrl', 'coverUrl', 'relatedImageUrl', 'relatedContent'] as const

/** Posts of the circle, the trading boards and the user cards, with their comments. */
export const feedPosts: Endpoints = {
  '/animalCrossing/posts': {
    open(call) {
      const island = Number(call.fields.islandId)
      // A missing or zero island gives NaN or 0, and then posts of all islands fit.
      return pageOfPosts(call, ({ islandId }) => !island || islandId === island)
    },
  },
  '/animalCrossing/user/{userId}/posts': {
    open: (call) => pageOfPosts(call, ({ uid }) => uid === Number(call.params.userId)),
  },
  '/animalCrossing/exchange/newestPost': {
    open(call) {
      const [type, island] = [Number(call.fields.type), Number(call.fields.islandId)]
      // A villager's moving is told without an island, to everybody.
      return pageOfPosts(
        call,
        (post) => post.type === type && (!island || post.islandId === island || isToldToAll(post)),
      )
    },
  },
  'GET /animalCrossing/post/{postId}': {
    open: (call) => ({ post: postRecord(call.world, postOf(call), Number(call.query.uid)) }),
  },
  /** The recommenders of a past campaign, by the likes that they gathered. */
  '/animalCrossing/post/spring/festival/rank': {
    open: ({ world }) => ({
      list: [...world.accounts.values()]
        .slice(0, 12)
        .map((account, place) => ({ ...briefRecord(account), count: 386 - place * 29 })),
    }),
  },
  '/animalCrossing/post'({ fields, user, world }) {
    if (!fields.content?.trim() && !fields.imageUrls && !fields.resourceUrl) {
      refuse(STATUS.refused, '发布内容不能为空')
    }
    const post = writePost(world, {
      uid: user.uid,
      islandId: Number(fields.islandId) || 0,
      type: Number(fields.type) || 1,
      content: fields.content,
      relatedExchangeId: Number(fields.relatedExchangeId) || 0,
      canForward: Number(fields.canForward ?? 1),
      ...Object.fromEntries(HANDED_ON.map((name) => [name, fields[name] ?? ''])),
    })
    return { post: postRecord(world, post, user.uid) }
  },
  '/animalCrossing/post/{postId}/like'(call) {
    const { likes } = postOf(call)
    // One address both likes and unlikes: `delete` returns true if the like was there, and only
    // otherwise is it added.
    if (!likes.delete(call.user.uid)) likes.add(call.user.uid)
  },
  '/animalCrossing/post/{postId}/recommend'(call) {
    if (!isEditor(call.user)) refuse(STATUS.noPermission, '没有权限')
    postOf(call).details.isEditorRecommend = 1
  },
  '/animalCrossing/post/{postId}/hide': (call) => takeOut(call, isModerator),
  '/animalCrossing/post/{postId}/delete': (call) => takeOut(call, owns),

  // Comments come the newest first, the replies below one in their order.
  '/animalCrossing/comments': {
    open({ world, fields }) {
      // Must be undefined rather than 0, to equal the unset `parentId` of top comments.
      const parentId = Number(fields.parentCommentId) || undefined
      const rows = circle(world).comments.filter(
        (comment) => comment.postId === Number(fields.postId) && comment.parentId === parentId,
      )
      // Both keys need ids that grow along the stored list; the reversed list negates them so that
      // its keys still grow.
      const { list, ...page } = parentId
        ? pageAfter(rows, fields, ({ id }) => id)
        : pageAfter(rows.toReversed(), fields, ({ id }) => -id)
      return { ...page, list: list.map((comment) => commentRecord(world, comment)) }
    },
  },
  '/animalCrossing/comment'(call) {
    const { world, fields, user } = call
    const post = postOf(call)
    const { comments } = circle(world)
    const answered = fields.replyCommentId ? named(comments, fields.replyCommentId, '评论已删除') : undefined
    if (!fields.content?.trim()) refuse(STATUS.refused, '评论内容不能为空')
    // Threads stay one level deep. If 6 answers top comment 5, it gets parent 5 and no
    // `repliedId`; if 7 then answers 6, it gets parent 5 and `repliedId` 6.
    const comment: KeptComment = {
      id: world.nextNumber(),
      uid: user.uid,
      postId: post.id,
      createTime: Date.now(),
      content: fields.content,
      parentId: answered && (answered.parentId ?? answered.id),
      repliedId: answered?.parentId && answered.id,
    }
    comments.push(comment)
    return { comment: commentRecord(world, comment) }
  },
  '/animalCrossing/comment/{commentId}'(call) {
    const comment = commentOf(call)
    const post = circle(call.world).posts.find(({ id }) => id === comment.postId)
    return { comment: commentRecord(call.world, comment), postUid: post?.uid ?? 0 }
  },
  '/animalCrossing/comment/{commentId}/delete'(call) {
    const { id, uid, postId } = commentOf(call)
    const kept = circle(call.world)
    const post = kept.posts.find((one) => one.id === postId)
    // The comment's author or the post's author may delete; owning the island gives no right here.
    if (uid !== call.user.uid && post?.uid !== call.user.uid) refuse(STATUS.noPermission, '没有权限')
    // Deleting a top comment also removes the replies under it.
    kept.comments = kept.comments.filter((one) => one.id !== id && one.parentId !== id)
  },
}
