/** Posts and comments as no service should send them, and some do. */
import type { FeedComment, FeedPost } from '../runtime/api'

const LONG = '这是一段没有尽头的话，写的人忘了分段，也忘了停下来喝口水。'.repeat(12)
const UNBROKEN = 'W'.repeat(90)
const MARKUP = '<img src=x onerror=alert(1)><b>粗</b> &amp; {{ 1 + 1 }} \u202Egnp.exe'
const NO_PICTURE = 'http://127.0.0.1:9/none.png'

const post = (fields: Partial<FeedPost>, place: number): FeedPost => ({
  id: place + 1,
  uid: 10_002,
  islandId: 1001,
  nickName: '木木打野',
  avatarUrl: '',
  createTime: Date.now() - place * 7_000_000,
  type: 1,
  content: '',
  ...fields,
})

export const posts: FeedPost[] = (
  [
    { nickName: '' },
    {
      nickName: UNBROKEN,
      content: LONG,
      islandTitle: LONG,
      maxLevelIslandIdentityGroup: { color: '#ffffff' },
      countLike: 98_765_432,
      countComment: 12_345_678,
      canForward: 1,
    },
    { content: MARKUP, nickName: MARKUP, imageUrls: '{broken', islandTitle: MARKUP },
    {
      content: '图片都失效了',
      avatarUrl: NO_PICTURE,
      imageUrls: JSON.stringify([NO_PICTURE, '', null, 'javascript:alert(1)', NO_PICTURE]),
    },
    { content: '视频没有封面', type: 3, resourceUrl: NO_PICTURE },
    { content: UNBROKEN, type: 10, relatedContent: UNBROKEN, relatedImageUrl: NO_PICTURE },
    { content: '自己的化石', type: 5, uid: 10_001 },
  ] satisfies Partial<FeedPost>[]
).map(post)

const comment = (fields: Partial<FeedComment>, place: number): FeedComment => ({
  id: place + 1,
  uid: 10_003,
  nickName: '七海Nana',
  avatarUrl: '',
  createTime: Date.now() - place * 90_000,
  content: '好看！',
  ...fields,
})

const replies = ['收到', LONG, MARKUP, '第四条'].map((content, place) =>
  comment({ content, repliedNickName: place ? UNBROKEN : '' }, place + 10),
)

export const comments: FeedComment[] = [
  {},
  { content: MARKUP, nickName: MARKUP, avatarUrl: NO_PICTURE },
  { content: LONG, recentlySubComment: replies, countSubComment: 4, countGratitude: 1234 },
  { content: UNBROKEN, recentlySubComment: replies.slice(0, 1), countSubComment: 1 },
].map(comment)
