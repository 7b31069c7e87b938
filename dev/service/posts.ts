import type { Article } from '../../app/core/types'
import { CHANNEL } from './codes'
import { facesIn, flag } from './records'
import { helpIsland, helpPosts } from './seed/help'
import { postPlans, type PostPlan } from './seed/posts'
import type { Island } from './types'
import { perWorld, type World } from './world'

/** A post of an article channel, in the form in which it was published. */
export interface Post {
  /** The 64-bit id as decimal text. */
  ids: string
  uid: number
  islandId: number
  channelId: number
  /** 1 an article, 2 pictures, 3 a link. */
  type: number
  /** 1 shown, 2 and 3 under review, 4 refused, -1 deleted. */
  status: number
  title: string
  /** Markup of an article; it may call templates. */
  richContent: string
  /** Plain text: all that pictures and links have. */
  content: string
  mentionTargetsJson: string
  hashtagJson: string
  imageListJson: string
  linkUrl: string
  linkOgJson: string
  creationType: number
  copyright: string
  originalLink: string
  createTime: number
  lastUpdateTime: number
  essence: boolean
  topped: boolean
  locked: boolean
  likes: Set<number>
  countRead: number
  countComment: number
}

type Place = Pick<Post, 'uid' | 'islandId' | 'channelId'>

/** A post with these fields; those that are left out or undefined have their defaults. */
export function newPost(world: World, fields: Partial<Post> & Place): Post {
  const createTime = fields.createTime ?? Date.now()
  const post: Post = {
    uid: fields.uid,
    islandId: fields.islandId,
    channelId: fields.channelId,
    ids: world.nextId(),
    type: 1,
    status: 1,
    title: '',
    richContent: '',
    content: '',
    mentionTargetsJson: '[]',
    hashtagJson: '[]',
    imageListJson: '[]',
    linkUrl: '',
    linkOgJson: '',
    creationType: 0,
    copyright: '',
    originalLink: '',
    createTime,
    lastUpdateTime: createTime,
    essence: false,
    topped: false,
    locked: false,
    likes: new Set(),
    countRead: 0,
    countComment: 0,
  }
  const given = Object.entries(fields).filter(([, value]) => value !== undefined)
  return Object.assign(post, Object.fromEntries(given))
}

const TEMPLATE_CALL = /<@KiApply temp="([^"]*)" content="([^"]*)"><\/@KiApply>/g

/** A template call as readers see it. */
const withTemplates = (markup: string) =>
  markup
    .replaceAll(TEMPLATE_CALL, '<blockquote><p><strong>$1</strong></p><p>$2</p></blockquote>')
    .replaceAll(/\\x([\da-f]{4})/g, '&#x$1;')

const ARTICLE_TARGET = 2

/** The gifts that a post has received, by their kind. */
function giftsFor(world: World, { ids }: Post) {
  const counts = new Map<number, number>()
  for (const { targetType, targetId, giftId, count } of world.gifts) {
    if (targetType === ARTICLE_TARGET && targetId === ids)
      counts.set(giftId, (counts.get(giftId) ?? 0) + count)
  }
  return [...counts].map(([giftId, giftCount]) => ({ giftId, giftCount, targetId: ids }))
}

export function postRecord(
  world: World,
  post: Post,
  viewerUid = 0,
): Article & { id: number; detailTemplateText: string } {
  const island = world.islands.get(post.islandId)!
  const channel = island.channels.find(({ id }) => id === post.channelId)
  const { title, richContent, likes, essence, topped, locked, ...fields } = post
  return {
    ...fields,
    ...facesIn(world, island, post.uid),
    id: Number(post.ids),
    member: flag(island.members.has(post.uid)),
    channelType: channel?.type,
    articleTitle: title,
    richText: withTemplates(richContent),
    detailTemplateText: richContent,
    essence: flag(essence),
    topped: flag(topped),
    hasLock: flag(locked),
    followed: flag(world.accounts.get(viewerUid)?.follows.includes(post.uid)),
    liked: flag(likes.has(viewerUid)),
    countLike: likes.size,
    giftCountList: giftsFor(world, post),
    canGifts: flag(island.giftsOpen && post.uid !== viewerUid),
  }
}

const HOUR = 3_600_000
export const PICTURE = { width: 640, height: 400 }

export const pictureUrl = (world: World, name: string) =>
  `${world.origin}/picture/photo/${encodeURIComponent(name)}.png`

/** Finds `@name` and `#channel` in a text, with what they name. */
export function namesIn(world: World, island: Island, text: string) {
  interface Name {
    written: string
    index: number
    uid?: number
    channelId?: number
  }
  return [...text.matchAll(/([@#])([^\s<]+)/g)].flatMap(({ 0: written, 1: mark, 2: name, index }): Name[] => {
    const account = [...world.accounts.values()].find(({ nickName }) => nickName === name)
    const channel = island.channels.find(({ title }) => title === name)
    if (mark === '@' && account) return [{ written, index, uid: account.uid }]
    return mark === '#' && channel ? [{ written, index, channelId: channel.id }] : []
  })
}

function articleMarkup(world: World, island: Island, body: string) {
  let markup = body.replaceAll('\n', '')
  for (const { written, uid, channelId } of namesIn(world, island, markup)) {
    const attributes = uid
      ? `class="mention" data-mention-id="1,${uid}"`
      : `class="channel" data-channel-id="${island.id},${channelId}"`
    markup = markup.replace(`${written} `, `<span ${attributes}>${written} </span> `)
  }
  return markup.replaceAll(
    /\[图 ([^|\]]+)\|([^\]]+)\]/g,
    (_, name: string, caption: string) =>
      `<figure data-type="box_image"><img src="${pictureUrl(world, name)}"><figcaption>${caption}</figcaption></figure>`,
  )
}

const picturesIn = (markup: string) =>
  [...markup.matchAll(/<img src="([^"]+)"/g)].map(([, resourceUrl]) => ({
    resourceType: 1,
    resourceUrl,
    ...PICTURE,
  }))

function seeded(world: World, island: Island, channelId: number, plan: PostPlan): Post {
  const richContent = articleMarkup(world, island, plan.body ?? '')
  const text = plan.text ?? ''
  const named = namesIn(world, island, text)
  const pictures = plan.pictures?.map((name) => ({
    resourceUrl: pictureUrl(world, name),
    resourceType: 1,
    ...PICTURE,
    size: 98_304,
    isOriginalPhoto: 1,
  }))
  return newPost(world, {
    uid: world.accountByName(plan.author).uid,
    islandId: island.id,
    channelId,
    ids: plan.ids,
    type: plan.link ? 3 : pictures ? 2 : 1,
    title: plan.title,
    richContent,
    content: text || richContent.replaceAll(/<[^>]+>/g, ''),
    mentionTargetsJson: JSON.stringify(
      named.flatMap(({ written: { length: l }, index: s, uid }) =>
        uid ? [{ s, l, mentionTargetId: String(uid), mentionTargetType: '1' }] : [],
      ),
    ),
    imageListJson: JSON.stringify(pictures ?? picturesIn(richContent)),
    linkUrl: plan.link?.url,
    linkOgJson: plan.link && JSON.stringify({ title: plan.link.title }),
    createTime: Date.now() - plan.hoursAgo * HOUR,
    essence: plan.essence,
    topped: plan.topped,
    likes: new Set([...island.members.keys()].slice(-plan.likes)),
    countRead: plan.reads,
  })
}

/** All posts of all islands, the newest first. */
export const posts = perWorld<Post[]>((world) => {
  const channels = [...world.islands.values()].flatMap((island) =>
    island.channels.map((channel) => ({ island, channel })),
  )
  const publish = (plans: PostPlan[], isPlace: (place: (typeof channels)[number]) => boolean) => {
    const place = channels.find(isPlace)
    if (!place) return []
    // Ids grow with time.
    const oldestFirst = plans.toReversed()
    return oldestFirst.map((plan) => seeded(world, place.island, place.channel.id, plan)).toReversed()
  }
  return [
    ...publish(postPlans, ({ channel }) => channel.title === '攻略帖子'),
    ...publish(
      helpPosts,
      ({ channel, island }) => island.id === helpIsland.id && channel.type === CHANNEL.article,
    ),
  ]
})
