/** What people have written into the circle of the first island, the newest first. */
export interface FeedPlan {
  author: string
  hoursAgo: number
  /** 1 unless it is a video, an exchange or has something else below. */
  type?: number
  text?: string
  pictures?: string[]
  likes?: number
  isRecommended?: boolean
  /** It may not go into a channel. */
  isKept?: boolean
  turnipPrice?: number
  /** The villager, list or entry that it is about; `id` as the handbook numbers it, `picture` a name or a path. */
  related?: { id?: number; text: string; picture: string }
  comments?: CommentPlan[]
}

export interface CommentPlan {
  author: string
  text: string
  /** `to` names the reply that this one answers, by its place. */
  replies?: { author: string; text: string; to?: number }[]
}

export const feedPlans: FeedPlan[] = [
  {
    author: '星野',
    hoursAgo: 0.6,
    text: '流星夜！许愿了四十次，手都按麻了。来我岛上一起看，密码私信。',
    pictures: ['流星夜'],
    likes: 12,
    comments: [
      {
        author: '小满',
        text: '带我带我，马上到码头',
        replies: [
          { author: '星野', text: '密码发你了' },
          { author: '小满', text: '收到！我带了两把星星碎片当门票', to: 0 },
          { author: '半糖', text: '还有位置吗？' },
          { author: '星野', text: '有，一共能来七个', to: 2 },
          { author: '半糖', text: '冲了', to: 3 },
        ],
      },
      { author: '老K', text: '南半球的表示今晚只有云。' },
      { author: '布丁', text: '许愿石多出来的可以换吗？' },
    ],
  },
  {
    author: '七海Nana',
    hoursAgo: 3,
    text: '岛上的新街区完工，从拆房子到铺路花了两个周末。',
    pictures: ['街区全景', '面包店', '夜市', '钟楼广场', '河边步道', '后院', '花店', '公交站', '灯串'],
    likes: 18,
    isRecommended: true,
    comments: [{ author: '阿狸不熬夜', text: '面包店的招牌求设计码！' }],
  },
  {
    author: '柚子汽水',
    hoursAgo: 5,
    text: '今天的大头菜，来的请排队，带走垃圾不带走花。',
    turnipPrice: 587,
    likes: 9,
  },
  {
    author: '老K',
    hoursAgo: 7,
    type: 5,
    text: '我想要：\n腕龙的头骨 菊石\n我可以给：\n霸王龙的躯干 腕龙的尾巴',
    likes: 3,
    comments: [{ author: '风间', text: '菊石我有两个，晚上九点在线。' }],
  },
  {
    author: '小满',
    hoursAgo: 9,
    type: 10,
    text: '团子要搬走了，今晚十二点前在箱子里，免费接走。',
    related: { id: 1, text: '团子', picture: '/animal_crossing_mp/villager/1f431.png' },
    likes: 6,
  },
  {
    author: '阿狸不熬夜',
    hoursAgo: 22,
    text:
      '整理了一份给新人的第一周日程，按天写，照着做就不会漏。\n' +
      '第一天：先把帐篷放在离河近的地方，之后搬家要花钱。砍三十块木头，交给商店的两兄弟。\n' +
      '第二天：博物馆的帐篷位置想清楚，它最占地方。钓鱼和抓虫各交五种，馆长就会来。\n' +
      '第三天：桥要架在自己常走的路上，别急着架第二座。\n' +
      '第四天：三个房子的地基，家具清单上的东西今天做完。\n' +
      '第五天到第七天：天天和每个人说两次话，送一次水果。到周末，露营地会来第一位客人。',
    likes: 15,
  },
  {
    author: '木木打野',
    hoursAgo: 26,
    type: 3,
    text: '五十秒逛完全岛，背景音乐是自己弹的。',
    pictures: [],
    likes: 7,
  },
  {
    author: '半糖',
    hoursAgo: 30,
    type: 11,
    text: '樱花步道用到的东西都在清单里。',
    related: { text: '造景清单《樱花步道》', picture: '樱花步道' },
    likes: 4,
  },
  {
    author: '布丁',
    hoursAgo: 33,
    type: 12,
    text: '这个玩法可以学一下。',
    related: { text: '阿伟的动态：周末钓鱼大赛开始报名', picture: '钓鱼大赛' },
    isKept: true,
  },
  { author: '风间', hoursAgo: 40, type: 7, text: '多了三张樱花配方，换任意蘑菇系列。', likes: 2 },
  {
    author: '雨天不打伞',
    hoursAgo: 42,
    type: 10,
    text: '团子在打包，想要的带一张雨天舞曲来换。',
    related: { id: 1, text: '团子', picture: '/animal_crossing_mp/villager/1f431.png' },
  },
  {
    author: '可乐加冰',
    hoursAgo: 43,
    type: 10,
    text: '奶盖最后一天，记得先留好空地。',
    related: { id: 2, text: '奶盖', picture: '/animal_crossing_mp/villager/1f436.png' },
  },
  { author: '夜莺', hoursAgo: 45, text: '四个角落四个季节。', pictures: ['春', '夏', '秋', '冬'], likes: 10 },
]

/** Older ones, of which there are enough for several pages. */
export const SMALL_TALK = [
  '早安，今天商店卖摇摇马。',
  '谁家有紫色的风信子，想借两朵浇水。',
  '钓到了腔棘鱼，下雨天果然没骗人。',
  '今天的脱口秀：我把自己困在了河对岸。',
  '花田杂交第三天，蓝玫瑰还是没有。',
  '梦境地址换新的了，晚点贴出来。',
]
