import type { Article, ArticleComment } from '../../../app/core/types'
import { PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { numberedPage, pageOf } from '../paging'
import { mayIn } from '../permissions'
import { namesIn, PICTURE, pictureUrl, postRecord, posts, type Post } from '../posts'
import { facesIn, flag } from '../records'
import { commentPlans, ROLL_CALL, SIGNATURES, type CommentPlan } from '../seed/posts'
import type { Account } from '../types'
import { perWorld, type World } from '../world'
import { isKept } from './collections'

/** A comment on a post, or a reply to one. */
interface Remark {
  id: number
  /** The post's. */
  ids: string
  /** The comment that a reply belongs to. */
  commentId?: number
  /** The reply that a reply answers. */
  repliedId?: number
  uid: number
  content: string
  resourceUrl: string
  mentionTargetsJson: string
  hashtagJson: string
  /** Of comments, counted from 1. */
  floor?: number
  createTime: number
  likes: Set<number>
}

const DELETED = -18000
const VIOLATION = -18003
const NO_PERMISSION = -18004
const IN_REVIEW = -18007
const CANT_COMMENT = -23000
const LOCKED = -23002
const LIKE = { article: 1, comment: 2 }
const HOT_LIKES = 5
const FIRST_REPLIES = 2
const NEWEST_FIRST = 0

type Reader = Pick<Call<Account | undefined>, 'world' | 'user'>

const isComment = ({ commentId }: Remark) => commentId === undefined

/** All comments and replies, the oldest first. */
export const remarks = perWorld<Remark[]>((world) => {
  const list: Remark[] = []
  const say = (post: Post, plan: CommentPlan, createTime: number, comment?: Remark) => {
    const island = world.islands.get(post.islandId)!
    const named = namesIn(world, island, plan.text)
    const place = ({ written: { length: l }, index: s }: (typeof named)[number]) => ({ s, l })
    const remark: Remark = {
      id: world.nextNumber(),
      ids: post.ids,
      commentId: comment?.id,
      uid: world.accountByName(plan.author).uid,
      content: plan.text,
      resourceUrl: plan.picture
        ? JSON.stringify([{ resourceType: 1, resourceUrl: pictureUrl(world, plan.picture), ...PICTURE }])
        : '',
      mentionTargetsJson: JSON.stringify(
        named.flatMap((name) =>
          name.uid ? [{ ...place(name), mentionTargetType: '1', userOrChannelId: String(name.uid) }] : [],
        ),
      ),
      hashtagJson: JSON.stringify(
        named.flatMap((name) =>
          name.channelId
            ? [{ ...place(name), t: 2, mentionType: 2, userOrChannelId: String(name.channelId) }]
            : [],
        ),
      ),
      floor: comment
        ? undefined
        : list.filter((other) => other.ids === post.ids && isComment(other)).length + 1,
      createTime,
      likes: new Set([...island.members.keys()].slice(0, plan.likes ?? 0)),
    }
    list.push(remark)
    post.countComment++
    return remark
  }
  for (const post of posts(world)) {
    const minutes = (count: number) => post.createTime + count * 60_000
    for (const [place, plan] of (commentPlans[post.title] ?? []).entries()) {
      const comment = say(post, plan, minutes(place * 25 + 10))
      for (const [number, reply] of (plan.replies ?? []).entries()) {
        say(post, reply, minutes(place * 25 + 12 + number), comment)
      }
    }
    if (post.title !== ROLL_CALL) continue
    const people = [...world.islands.get(post.islandId)!.members.keys()]
    for (let place = 0; place < 300; place++) {
      const author = world.accounts.get(people[place % people.length]!)!.nickName
      say(post, { author, text: SIGNATURES[(place * 5) % SIGNATURES.length]! }, minutes(place * 20))
    }
  }
  return list
})

const repliesTo = (world: World, { id }: Remark) => remarks(world).filter(({ commentId }) => commentId === id)

function remarkRecord(world: World, remark: Remark, viewerUid = 0): ArticleComment {
  const post = posts(world).find(({ ids }) => ids === remark.ids)!
  const island = world.islands.get(post.islandId)!
  const { likes, ids, repliedId, ...fields } = remark
  const replied = remarks(world).find(({ id }) => id === repliedId)
  const answered = replied && !isComment(replied) && facesIn(world, island, replied.uid)
  const replies = repliesTo(world, remark)
  return {
    ...fields,
    ...facesIn(world, island, remark.uid),
    member: flag(island.members.has(remark.uid)),
    islandId: island.id,
    channelId: post.channelId,
    liked: flag(likes.has(viewerUid)),
    countLike: likes.size,
    ...(isComment(remark) && {
      articleIds: ids,
      replyCount: replies.length,
      replyList: replies.slice(0, FIRST_REPLIES).map((reply) => remarkRecord(world, reply, viewerUid)),
    }),
    ...(answered && {
      repliedUid: answered.uid,
      repliedNickName: answered.nickName,
      repliedColor: answered.color,
      repliedFancyColor: answered.fancyColor,
      repliedLevel: answered.level,
      repliedLevelDesc: answered.levelDesc,
    }),
  }
}

/** The post with its place, when the user may see it. */
function postOf({ world, user }: Reader, ids: string | undefined) {
  const post = posts(world).find((one) => one.ids === ids)
  const place = post && world.channel(post.channelId)
  if (!post || !place) refuse(DELETED, '帖子已删除')
  const uid = user?.uid ?? 0
  if (!mayIn(place.island, place.channel, uid, PERMISSION.VIEW_CHANNEL)) refuse(NO_PERMISSION, '没有权限')
  if (post.uid !== uid) {
    if (post.status === 2) refuse(IN_REVIEW, '帖子审核中')
    if (post.status === 4) refuse(VIOLATION, '帖子违规')
  }
  return { post, ...place }
}

/** The same, when the user may also manage it. */
function managedPost(call: Call, permission: number = PERMISSION.MANAGE_ARTICLES) {
  const found = postOf(call, call.params.articleId)
  const isOwnDeletion = permission === PERMISSION.DELETE_ARTICLES && found.post.uid === call.user.uid
  if (!isOwnDeletion && !mayIn(found.island, found.channel, call.user.uid, permission)) {
    refuse(STATUS.noPermission, '没有权限')
  }
  return found
}

function remarkOf({ world }: Reader, id: string | undefined) {
  return remarks(world).find((remark) => String(remark.id) === id) ?? refuse(DELETED, '评论已删除')
}

const commentsOn = ({ world }: Reader, ids: string | undefined) =>
  remarks(world).filter((remark) => remark.ids === ids && isComment(remark))

function write(call: Call, post: Post, fields: Partial<Remark>): Remark {
  const { world, user } = call
  const { content = '', resourceUrl = '', mentionTargetsJson = '[]', hashtagJson = '[]' } = call.fields
  const { island, channel } = postOf(call, post.ids)
  if (post.locked) refuse(LOCKED, '帖子已被锁定')
  if (!mayIn(island, channel, user.uid, PERMISSION.PUBLISH_COMMENTS)) refuse(CANT_COMMENT, '你没有评论的权限')
  if (!content.trim() && !resourceUrl) refuse(CANT_COMMENT, '评论不能为空')
  const remark: Remark = {
    id: world.nextNumber(),
    ids: post.ids,
    uid: user.uid,
    content,
    resourceUrl,
    mentionTargetsJson,
    hashtagJson,
    createTime: Date.now(),
    likes: new Set(),
    ...fields,
  }
  remarks(world).push(remark)
  post.countComment++
  return remark
}

function erase(call: Call, id: string | undefined) {
  const { world, user } = call
  const remark = remarkOf(call, id)
  const { post, island, channel } = postOf(call, remark.ids)
  if (remark.uid !== user.uid && !mayIn(island, channel, user.uid, PERMISSION.DELETE_ARTICLES)) {
    refuse(STATUS.noPermission, '没有权限')
  }
  const gone = new Set([remark, ...repliesTo(world, remark)])
  const list = remarks(world)
  list.splice(0, list.length, ...list.filter((one) => !gone.has(one)))
  post.countComment -= gone.size
}

const sizeOf = ({ fields }: Pick<Call, 'fields'>, fallback: number) => Number(fields.size) || fallback

/** Posts with their comments, apart from the lists in which they stand. */
export const postPages: Endpoints = {
  '/island/v3/articles/{articleId}': {
    open(call): { article: Article } {
      const { post } = postOf(call, call.params.articleId)
      const { world, user } = call
      const collected = flag(user && isKept(world, post, user))
      return { article: { ...postRecord(world, post, user?.uid), collected } }
    },
  },
  '/island/v3/articles/{articleId}/essence'(call) {
    managedPost(call).post.essence = call.fields.essence === '1'
  },
  '/island/v3/articles/{articleId}/top'(call) {
    managedPost(call).post.topped = true
  },
  '/island/v3/articles/{articleId}/top/cancel'(call) {
    managedPost(call).post.topped = false
  },
  '/island/v4/articles/{articleId}/lock'(call) {
    managedPost(call).post.locked = call.fields.lock === '1'
  },
  '/island/v3/articles/{articleId}/move'(call) {
    const { post, island } = managedPost(call)
    const target = island.channels.find(({ id }) => id === Number(call.fields.channelId))
    if (!target || !mayIn(island, target, call.user.uid, PERMISSION.MANAGE_ARTICLES)) {
      refuse(STATUS.noPermission, '没有权限')
    }
    post.channelId = target.id
  },
  '/island/v3/articles/{articleId}/delete'(call) {
    const { post } = managedPost(call, PERMISSION.DELETE_ARTICLES)
    posts(call.world).splice(posts(call.world).indexOf(post), 1)
  },
  '/islandArticle/article/{articleId}/report/read': {
    open: (call) => void postOf(call, call.params.articleId).post.countRead++,
  },
  '/islandArticle/article/{articleId}/report/share': { open: () => undefined },

  '/islandArticle/like'(call) {
    const { relatedId, type } = call.fields
    const { likes } = Number(type) === LIKE.article ? postOf(call, relatedId).post : remarkOf(call, relatedId)
    if (!likes.delete(call.user.uid)) likes.add(call.user.uid)
    return { countLike: likes.size }
  },

  '/islandArticle/article/{articleId}/comment/list/web': {
    open(call) {
      const { fields, params, user, world } = call
      const rows = commentsOn(call, params.articleId)
      if (Number(fields.sort) === NEWEST_FIRST) rows.reverse()
      const { list, page } = numberedPage(rows, fields.p, sizeOf(call, 10))
      return { page, list: list.map((remark) => remarkRecord(world, remark, user?.uid)) }
    },
  },
  '/islandArticle/article/{articleId}/comment/hot/list': {
    open(call) {
      const hot = commentsOn(call, call.params.articleId)
        .filter(({ likes }) => likes.size >= HOT_LIKES)
        .sort((one, other) => other.likes.size - one.likes.size)
      return { list: hot.slice(0, 3).map((remark) => remarkRecord(call.world, remark, call.user?.uid)) }
    },
  },
  '/islandArticle/article/{articleId}/comment/publish'(call) {
    const { post } = postOf(call, call.params.articleId)
    const floor = Math.max(0, ...commentsOn(call, post.ids).map((remark) => remark.floor ?? 0)) + 1
    return { comment: remarkRecord(call.world, write(call, post, { floor }), call.user.uid) }
  },
  '/islandArticle/comment/{commentId}': {
    open: (call) => ({
      comment: remarkRecord(call.world, remarkOf(call, call.params.commentId), call.user?.uid),
    }),
  },
  '/islandArticle/comment/{commentId}/reply/list/web': {
    open(call) {
      const replies = repliesTo(call.world, remarkOf(call, call.params.commentId))
      const { list, page } = numberedPage(replies, call.fields.p, sizeOf(call, 20))
      return { page, list: list.map((remark) => remarkRecord(call.world, remark, call.user?.uid)) }
    },
  },
  '/islandArticle/comment/{commentId}/reply/list': {
    open(call) {
      const replies = repliesTo(call.world, remarkOf(call, call.params.commentId))
      const { list, ...place } = pageOf(replies, call.fields.context, sizeOf(call, 20))
      return { ...place, list: list.map((remark) => remarkRecord(call.world, remark, call.user?.uid)) }
    },
  },
  '/islandArticle/comment/{commentId}/reply/publish'(call) {
    const comment = remarkOf(call, call.params.commentId)
    const { post } = postOf(call, comment.ids)
    const reply = write(call, post, { commentId: comment.id, repliedId: Number(call.fields.repliedId) })
    return { reply: remarkRecord(call.world, reply, call.user.uid) }
  },
  '/island/v3/comments/{commentId}/delete': (call) => erase(call, call.params.commentId),
  '/island/v3/replys/{replyId}/delete': (call) => erase(call, call.params.replyId),
}
