/*
 * Answers the calls of a gadget for building teams of generals: catalogues, what a user owns,
 * requests for help with their answers, saved teams and season tasks. The catalogues are built
 * once when the module loads, while `games` holds what changes in a world. Requests and answers
 * are both a `Post` in one list, told apart by `parentId`. A team is saved as a plan first, and an
 * answer is then published with the ids of such plans. Handlers under `open` cope with a call that
 * has no user; the others read `user.uid` directly.
 */
import type {
  CollectionCounts,
  General,
  GeneralInfo,
  HelpPost,
  Plan,
  ReplyPost,
  Tactic,
  TacticInfo,
  UserHome,
  WarBook,
} from '../../../app/gadget/three_kingdoms_deploy/api'
import type { GuideTask } from '../../../app/gadget/three_kingdoms_guide/api'
import { STATUS } from '../codes'
import { refuse, type Call, type Endpoints, type Fields } from '../http'
import { pageOf } from '../paging'
import { briefRecord } from '../records'
import type { Account } from '../types'
import { perWorld, type World } from '../world'
import { isEditor } from './posts'

const ISLAND = 1001
const HOUR = 3_600_000
const MOST_TEAMS = 10

/**
 * The order is data: ids are given by place, and the star rating counts on fifteen names in each
 * camp. A name put in the middle moves the ids after it.
 */
const CAMPS: Record<string, string> = {
  魏: '曹操 司马懿 张辽 郭嘉 荀彧 典韦 许褚 夏侯惇 夏侯渊 徐晃 张郃 贾诩 程昱 于禁 乐进',
  蜀: '刘备 关羽 张飞 诸葛亮 赵云 马超 黄忠 庞统 法正 姜维 魏延 关平 王平 廖化 马岱',
  吴: '孙权 周瑜 陆逊 吕蒙 孙策 太史慈 甘宁 鲁肃 黄盖 孙尚香 程普 周泰 凌统 韩当 诸葛瑾',
  群: '吕布 貂蝉 董卓 袁绍 左慈 于吉 华佗 张角 颜良 文丑 公孙瓒 陈宫 高顺 华雄 田丰',
}
/**
 * Eighty names in all, so the ids run from 501 to 580. The seeded plans name some of them
 * outright, such as 530 and 560.
 */
const TACTIC_NAMES: Record<string, string> = {
  指挥: '运筹帷幄 坚壁清野 以逸待劳 众志成城 号令三军 缓兵之计 调兵遣将 居安思危 步步为营 先声夺人 稳扎稳打 顾全大局',
  突击: '一马当先 势如破竹 出其不意 单刀直入 乘胜追击 锐不可当 长驱直入 迅雷之势 破阵而出 刀光剑影 所向披靡 直取中军',
  主动: '火烧连营 水淹七军 声东击西 瞒天过海 围魏救赵 借刀杀人 釜底抽薪 浑水摸鱼 金蝉脱壳 关门捉贼 远交近攻 偷梁换柱',
  被动: '临危不乱 刚正不阿 老当益壮 胆大心细 百折不挠 泰然自若 知己知彼 深藏不露 有勇有谋 枕戈待旦 身经百战 气定神闲',
  阵法: '八方来援 一字排开 雁行而进 鱼贯而行 圆阵固守 锋矢之形 犄角之势 四面埋伏 方阵如山 首尾相应 长蛇出洞 背水而立',
  兵种: '铁甲重骑 山地轻兵 连弩射手 长枪步卒 藤盾先锋 水上健儿 夜行斥候 攻城匠人 白羽游骑 守城义勇 飞石投手',
  内政: '屯田养兵 轻徭薄赋 广开言路 修路架桥 招贤纳士 开仓放粮 兴修水利 通商惠工 整顿吏治',
}
const ARMS = ['骑兵', '盾兵', '弓兵', '枪兵', '器械']
const SEASONS = ['S1', 'S2', 'S3', 'S4']
const BOOK_TYPES = ['作战', '虚实', '军形', '九变'].map((typeName, place) => ({ type: place + 1, typeName }))
const BOOKS = '文韬 武略 奇正 攻守 进退 缓急 刚柔 虚张'.split(' ')

const words = (table: Record<string, string>) =>
  Object.entries(table).flatMap(([group, names]) => names.split(' ').map((name) => ({ group, name })))

/**
 * Quality goes round in fours, so half of the tactics are S. An arm is left out where place + arm
 * divides by 3: the first tactic lacks arms 0 and 3 and keeps 1, 2 and 4.
 */
const TACTICS = words(TACTIC_NAMES).map(({ group, name }, place): Tactic => ({
  id: 501 + place,
  name,
  type: group,
  quality: 'SSAB'[place % 4]!,
  arms: ARMS.filter((_, arm) => (place + arm) % 3).join('、'),
}))
/**
 * Wraps round the end: place 84 becomes 84 % 80 = 4, which is id 505. It gives the object in the
 * list itself, so results can be compared by identity.
 */
const tacticOf = (place: number) => TACTICS[place % TACTICS.length]!
/**
 * Gets the general's place back from the id, then looks three past the general's own tactic: 101
 * has 501 and passes on 504. As 7 and 80 share no divisor, no two of the sixty generals pass on
 * the same one.
 */
const inheritedFrom = (general: General) => tacticOf((general.id - 101) * 7 + 3)
const GENERALS = words(CAMPS).map(({ group, name }, place): General => {
  const own = tacticOf(place * 7)
  // The first ten names of a camp get five stars, the other five get four.
  return {
    id: 101 + place,
    name,
    camp: group,
    starRate: place % 15 < 10 ? 5 : 4,
    relatedTacticsId: own.id,
    tacticsName: own.name,
    tacticsType: own.type,
    tacticsQuality: own.quality,
  }
})
/**
 * Ids run from 910 to 917 for type 1 and from 940 to 947 for type 4. With more than ten books in a
 * type they would run into those of the next type.
 */
const WAR_BOOKS = BOOK_TYPES.flatMap(({ type, typeName }) =>
  BOOKS.map((name, place): WarBook => ({
    id: 900 + type * 10 + place,
    name: `${typeName}${name}`,
    type,
    skillType: place < 3 ? 1 : 2,
  })),
)

/**
 * Title, condition and description, read by position in `tasksOf`. Later seasons skip steps from
 * the front.
 */
const STEPS = [
  ['占领第一块土地', '占领任意1级土地', '先派主力队伍去最近的1级土地，打完回城补兵。'],
  ['升级君王殿', '君王殿达到3级', '资源不够时先升伐木场和炼铁场。'],
  ['招募五名武将', '拥有5名武将', ''],
  ['加入同盟', '', '同盟越活跃，前期资源越多。加入后记得报名攻城。'],
  ['占领四级土地', '占领任意4级土地', '战前先看守军兵种。\n盾克弓，弓克枪，枪克骑，骑克盾。'],
  ['首次攻城', '参加一次同盟攻城', '提前把队伍调到集合点，留足返程的体力。'],
  ['组建第二支队伍', '第二支队伍达到10级', '和主力不要共用战法。'],
]

interface Collection {
  generals: Set<number>
  tactics: Set<number>
}
/**
 * Keeps who likes a plan, because `liked` depends on the viewer. `planRecord` works out the two
 * fields left out here.
 */
type KeptPlan = Omit<Plan, 'liked' | 'countLike'> & { uid: number; likes: Set<number> }
/**
 * A request has no `parentId` and no plans. An answer has both, and its content is empty.
 */
interface Post {
  id: number
  uid: number
  createTime: number
  islandId: number
  season: string
  content: string
  /** The post that this one answers. */
  parentId?: number
  /**
   * The same objects as in the world's list of plans, not copies, so updating a plan also changes
   * the answers that hold it.
   */
  plans: KeptPlan[]
}

/**
 * Deleting puts a new array in `posts` or `plans`, so read them from `games(world)` in each call
 * instead of holding on to one.
 */
const games = perWorld((world) => {
  const people = [...world.accounts.values()].filter(({ bot }) => !bot).map(({ uid }) => uid)
  // The first two people start with nothing. The others own three fifths of the generals and half
  // of the tactics, shifted by their place so that neighbours differ.
  const collections = new Map(
    people.slice(2).map((uid, place): [number, Collection] => [
      uid,
      {
        generals: new Set(GENERALS.filter(({ id }) => (id + place) % 5 < 3).map(({ id }) => id)),
        tactics: new Set(TACTICS.filter(({ id }) => (id + place) % 4 < 2).map(({ id }) => id)),
      },
    ]),
  )
  const REQUESTS = [
    '刚开荒，想要一套能打五级地的队伍，最好不吃红度。',
    '主力是骑兵，现在打不过对面的盾兵，求大佬看看怎么换。',
    '零氪玩家，只想安安稳稳种田。\n能守住家就行。',
    '',
    '<b>求配将</b>，赛季末冲榜用，三队都可以动。',
  ]
  const askers = people.slice(2)
  const posts = Array.from({ length: 26 }, (_, place): Post => {
    const uid = askers[place % askers.length] ?? 0
    // Five hours apart and newest first: 1, 6, 11 hours ago and so on.
    return {
      id: world.nextNumber(),
      uid,
      createTime: Date.now() - (place * 5 + 1) * HOUR,
      islandId: ISLAND,
      season: SEASONS[place % 3]!,
      content: REQUESTS[place % REQUESTS.length]!,
      plans: [],
    }
  })
  const [first] = posts
  const answers = people.slice(4, 7).map((uid, place): Post => {
    const plans = [0, 1].slice(0, place + 1).map((team): KeptPlan => {
      const owned = GENERALS.filter(({ id }) => collections.get(first!.uid)?.generals.has(id))
      // Moves on three generals for each team. The second answer takes places 6 to 8 and 9 to 11,
      // so the seeded teams share no general.
      const [chief, vice1, vice2] = owned.slice((place * 2 + team) * 3)
      return {
        id: world.nextNumber(),
        uid,
        ...planOf({
          chiefGeneralId: String(chief?.id),
          viceGeneral1Id: String(vice1?.id),
          viceGeneral2Id: String(vice2?.id),
          chiefTacticsIdArrayStr: `${chief?.relatedTacticsId},${501 + place},${530 + team}`,
          vice1TacticsIdArrayStr: `${vice1?.relatedTacticsId},${540 + place},0`,
          vice2TacticsIdArrayStr: `${vice2?.relatedTacticsId},${550 + place},${560 + team}`,
          chiefWarBookIdArrayStr: '910,913,914',
          content: team ? '' : '主将加速度，副将全加防御。前期缺战法可以先空着，二十级再补。',
        }),
        likes: new Set(people.slice(0, place * 3)),
      }
    })
    // Ten, twenty and thirty minutes ago, while the request is an hour old. So the answers can
    // stand before the requests and the list stays newest first.
    const createTime = Date.now() - (place + 1) * 600_000
    return { ...first!, id: world.nextNumber(), uid, createTime, content: '', parentId: first!.id, plans }
  })
  return {
    collections,
    /** Newest first. */
    posts: [...answers, ...posts],
    plans: answers.flatMap(({ plans }) => plans),
    /** How many tasks of each season somebody has finished. */
    progress: new Map<string, number>(),
  }
})

const idsIn = (text = '') => text.split(',').filter(Boolean).map(Number)
const generalOf = (id?: string) => GENERALS.find((general) => general.id === Number(id))
/**
 * An unknown id becomes `{ id: 0 }` instead of vanishing, so that later tactics keep their slots:
 * "504,0,530" gives three entries.
 */
const tacticsOf = (text?: string) =>
  idsIn(text).map((id) => TACTICS.find((tactic) => tactic.id === id) ?? { id: 0 })
/**
 * Unlike tactics, unknown books are dropped and the rest move up.
 */
const booksOf = (text?: string) => idsIn(text).flatMap((id) => WAR_BOOKS.find((book) => book.id === id) ?? [])

/**
 * Sets every part of a team, so when `plan/update` assigns the result, whatever the form leaves
 * out is emptied. It gives no id, uid or likes, which is why these survive an update.
 */
function planOf(fields: Fields) {
  return {
    chiefGeneral: generalOf(fields.chiefGeneralId) ?? {},
    viceGeneral1: generalOf(fields.viceGeneral1Id) ?? {},
    viceGeneral2: generalOf(fields.viceGeneral2Id) ?? {},
    chiefTacticsList: tacticsOf(fields.chiefTacticsIdArrayStr),
    vice1TacticsList: tacticsOf(fields.vice1TacticsIdArrayStr),
    vice2TacticsList: tacticsOf(fields.vice2TacticsIdArrayStr),
    chiefWarBookList: booksOf(fields.chiefWarBookIdArrayStr),
    vice1WarBookList: booksOf(fields.vice1WarBookIdArrayStr),
    vice2WarBookList: booksOf(fields.vice2WarBookIdArrayStr),
    content: fields.content ?? '',
  }
}

/**
 * Gives the live collection, so that the save calls can assign to it. Without a user the uid is 0
 * and the empty collection isn't kept; otherwise such calls would share one.
 */
function collectionOf(world: World, uid = 0): Collection {
  const { collections } = games(world)
  const own = collections.get(uid) ?? { generals: new Set(), tactics: new Set() }
  if (uid) collections.set(uid, own)
  return own
}
/**
 * Tactics of quality B are in neither count.
 */
function countsOf({ generals, tactics }: Collection): CollectionCounts {
  const ofStars = (stars: number) =>
    GENERALS.filter(({ id, starRate }) => generals.has(id) && starRate === stars).length
  const ofQuality = (wanted: string) =>
    TACTICS.filter(({ id, quality }) => tactics.has(id) && quality === wanted).length
  return {
    orangeCount: ofStars(5),
    violetCount: ofStars(4),
    sTacticsCount: ofQuality('S'),
    aTacticsCount: ofQuality('A'),
  }
}

/**
 * Finds requests and answers alike. Callers go on as if the post exists, which counts on `refuse`
 * not returning.
 */
const postOf = (world: World, id?: string) =>
  games(world).posts.find((post) => post.id === Number(id)) ?? refuse(STATUS.refused, '求助已被删除')
const planFor = ({ fields, world }: Pick<Call, 'fields' | 'world'>) =>
  games(world).plans.find(({ id }) => id === Number(fields.planId)) ?? refuse(STATUS.refused, '队伍不存在')
/**
 * Refuses a missing plan before one of somebody else. `post/publish` also calls this, once for
 * each team, with fields made up for it.
 */
function ownPlan(call: Pick<Call, 'fields' | 'user' | 'world'>) {
  const plan = planFor(call)
  return plan.uid === call.user.uid ? plan : refuse(STATUS.noPermission, '没有权限')
}

const planRecord = ({ likes, ...plan }: KeptPlan, viewer?: Account): Plan => ({
  ...plan,
  liked: likes.has(viewer?.uid ?? 0),
  countLike: likes.size,
})
const authorOf = (world: World, uid: number) =>
  briefRecord(world.accounts.get(uid) ?? refuse(STATUS.refused, '用户不存在'))
/**
 * The post is spread after the author, so its own `id` and `uid` win over fields of the same name.
 * Answers are counted on each call, so there is no counter to keep up.
 */
function helpRecord(world: World, { plans: _plans, ...post }: Post): HelpPost {
  const collection = collectionOf(world, post.uid)
  return {
    ...authorOf(world, post.uid),
    ...countsOf(collection),
    ...post,
    reply: games(world).posts.filter(({ parentId }) => parentId === post.id).length,
    generalList: GENERALS.filter(({ id }) => collection.generals.has(id)),
  }
}
const replyRecord = (world: World, { id, uid, createTime, plans }: Post, viewer?: Account): ReplyPost => ({
  ...authorOf(world, uid),
  id,
  createTime,
  generalPlanVOList: plans.map((plan) => planRecord(plan, viewer)),
})

/** A page that new entries don't move: the cursor is the last entry given. */
function pageAfter(posts: Post[], { context, size }: Fields) {
  // A missing or unknown cursor gives -1 + 1 = 0, the first page. With posts 30, 29, 28 and cursor
  // 29 the page starts at 28, even once a post 31 stands in front.
  const start = posts.findIndex(({ id }) => id === Number(context)) + 1
  const { list, hasMore } = pageOf(posts.slice(start), '', Number(size) || 20)
  return { list, hasMore, context: String(list.at(-1)?.id ?? '') }
}

/** The collection of who has asked for help, as others see it. */
function askersCollection({ fields, world }: Pick<Call, 'fields' | 'world'>) {
  // A collection is reached by way of a post, and `otherUid` must be the one who wrote it.
  const { uid } = postOf(world, fields.postId)
  return uid === Number(fields.otherUid) ? collectionOf(world, uid) : refuse(STATUS.refused, '求助不存在')
}

/**
 * Drops ids that the catalogue lacks and merges duplicates. Ids must be numbers, since "101"
 * doesn't equal 101. Bad JSON throws before the caller assigns anything, so the old set stays.
 */
function savedIds(text: string | undefined, known: { id: number }[]) {
  const ids = JSON.parse(text ?? '') as number[]
  return new Set(ids.filter((id) => known.some((one) => one.id === id)))
}

/**
 * S1 to S3 have seven, six and five tasks, with ids from 100, 200 and 300; other seasons have
 * none. Just the number of finished tasks is kept, so they go in order: with 2 done, the first two
 * have status 2, the third has 1 and the rest have 0.
 */
const tasksOf = (world: World, season = '', uid = 0): GuideTask[] => {
  const place = SEASONS.indexOf(season)
  const done = games(world).progress.get(`${uid} ${season}`) ?? 0
  if (place < 0 || place > 2) return []
  return STEPS.slice(place).map(([title = '', finishCondition = '', description = ''], step) => ({
    id: (place + 1) * 100 + step,
    title,
    finishCondition,
    description,
    status: step < done ? 2 : Number(step === done),
  }))
}

export const threeKingdoms: Endpoints = {
  '/threekingdom/common/listGeneral': {
    open({ user, world }) {
      const { generals } = collectionOf(world, user?.uid)
      return {
        list: GENERALS.map((general) => ({ ...general, haveFlag: generals.has(general.id) })),
        campList: Object.keys(CAMPS),
      }
    },
  },
  '/threekingdom/common/listUserGeneral'(call) {
    const { generals } = askersCollection(call)
    return { list: GENERALS.filter(({ id }) => generals.has(id)), campList: Object.keys(CAMPS) }
  },
  '/threekingdom/common/listTactics': {
    open({ user, world }) {
      const { generals, tactics } = collectionOf(world, user?.uid)
      // Marks what the owned generals can pass on: owning 101 marks 504, whether or not the user
      // owns that tactic.
      const inherited = GENERALS.filter(({ id }) => generals.has(id)).map(
        (general) => inheritedFrom(general).id,
      )
      return {
        list: TACTICS.map((tactic) => ({
          ...tactic,
          haveFlag: tactics.has(tactic.id),
          hasInherit: inherited.includes(tactic.id),
        })),
        tacticsTypeList: Object.keys(TACTIC_NAMES),
        armsTypeList: ARMS,
      }
    },
  },
  '/threekingdom/common/listUserTactics'(call) {
    const { tactics } = askersCollection(call)
    return {
      list: TACTICS.filter(({ id }) => tactics.has(id)),
      tacticsTypeList: Object.keys(TACTIC_NAMES),
      armsTypeList: ARMS,
    }
  },
  '/threekingdom/common/listWarBook': { open: () => ({ typeList: BOOK_TYPES, list: WAR_BOOKS }) },
  '/threekingdom/common/saveGeneralChange'({ fields, user, world }) {
    // Replaces the whole set: a general that the call doesn't name is no longer owned.
    collectionOf(world, user.uid).generals = savedIds(fields.generalIdJsonStr, GENERALS)
  },
  '/threekingdom/common/saveTacticsChange'({ fields, user, world }) {
    collectionOf(world, user.uid).tactics = savedIds(fields.tacticsIdJsonStr, TACTICS)
  },
  '/threekingdom/common/generalInfo': {
    open({ fields }): { general: GeneralInfo } {
      const general = generalOf(fields.generalId) ?? refuse(STATUS.refused, '武将不存在')
      const inherited = inheritedFrom(general)
      // The values follow from the id: general 101 gets 5 + 101 % 3 = 7, and the arm levels A, B,
      // C, S, A.
      return {
        general: {
          ...general,
          controlValue: general.starRate + (general.id % 3),
          armsList: ARMS.map((armName, arm) => ({ armName, armLevel: 'SABC'[(general.id + arm) % 4]! })),
          relatedInheritTacticsId: inherited.id,
          inheritTacticsName: inherited.name,
        },
      }
    },
  },
  '/threekingdom/common/tacticsInfo': {
    open({ fields }): { tactics: TacticInfo } {
      const tactic =
        TACTICS.find(({ id }) => id === Number(fields.tacticsId)) ?? refuse(STATUS.refused, '战法不存在')
      // Tactic 501 gets 30 + 5 * 10 = 80%, season S1 and 24% in the description. Comparing by
      // identity works because `tactic` and `inheritedFrom` both take their object from `TACTICS`.
      return {
        tactics: {
          ...tactic,
          arms: tactic.arms ?? '',
          launchProbability: `${30 + (tactic.id % 8) * 10}%`,
          season: SEASONS[tactic.id % 3]!,
          inheritSource: GENERALS.filter((general) => inheritedFrom(general) === tactic)
            .map(({ name }) => name)
            .join('、'),
          description: `战斗开始后前三回合，使我军群体受到的伤害降低${20 + (tactic.id % 5) * 4}%，并提高速度，受智力影响。`,
        },
      }
    },
  },
  '/threekingdom/common/warBookInfoList': {
    open: ({ fields }) => ({
      warBookList: booksOf(fields.warBookIdArrStr).map(({ name, skillType }) => ({
        name,
        description: skillType === 1 ? '主将战法发动率提高3%。' : '受到谋略伤害时，有三成机会减免一半。',
      })),
    }),
  },
  '/threekingdom/common/userHome'({ user, world }): UserHome {
    const { posts, plans } = games(world)
    return {
      ...countsOf(collectionOf(world, user.uid)),
      seasonList: SEASONS.slice(0, 3),
      postCount: posts.filter(({ uid, parentId }) => uid === user.uid && !parentId).length,
      totalLikeCount: plans.reduce((sum, { uid, likes }) => sum + (uid === user.uid ? likes.size : 0), 0),
    }
  },
  '/threekingdom/common/listPostRecentlyActedUser'({ user, world }) {
    const { posts } = games(world)
    const own = new Set(posts.filter(({ uid }) => uid === user.uid).map(({ id }) => id))
    // The set drops repeats but keeps the order of the posts, so whoever answered last comes
    // first.
    const uids = new Set(posts.filter(({ parentId = 0 }) => own.has(parentId)).map(({ uid }) => uid))
    return { list: [...uids].map((uid) => authorOf(world, uid)) }
  },

  '/threekingdom/post/list': {
    open({ fields, world }) {
      const { list, ...page } = pageAfter(
        games(world).posts.filter(
          ({ islandId, parentId }) => !parentId && islandId === Number(fields.islandId),
        ),
        fields,
      )
      return { ...page, list: list.map((post) => helpRecord(world, post)) }
    },
  },
  '/threekingdom/post/get': {
    open: ({ fields, world }) => ({ post: helpRecord(world, postOf(world, fields.postId)) }),
  },
  '/threekingdom/post/{postId}/replyList': {
    open({ params, fields, user, world }) {
      const { id } = postOf(world, params.postId)
      const { list, ...page } = pageAfter(
        games(world).posts.filter(({ parentId }) => parentId === id),
        fields,
      )
      return { ...page, list: list.map((post) => replyRecord(world, post, user)) }
    },
  },
  '/threekingdom/post/{postId}/delete'({ params, user, world }) {
    const { id, uid } = postOf(world, params.postId)
    if (uid !== user.uid && !isEditor(user)) refuse(STATUS.noPermission, '没有权限')
    const game = games(world)
    // Takes the answers along with their request. The plans stay in their own list, so their
    // authors keep them.
    game.posts = game.posts.filter((post) => ![post.id, post.parentId].includes(id))
  },
  '/threekingdom/post/publish'({ fields, user, world }) {
    const { posts } = games(world)
    const entry = { id: world.nextNumber(), uid: user.uid, createTime: Date.now() }
    if (fields.parentPostId) {
      const { id: parentId, islandId, season } = postOf(world, fields.parentPostId)
      // One plan that is missing or somebody else's refuses the whole answer.
      const teams = idsIn(fields.relatedPlanIdList).map((planId) =>
        ownPlan({ fields: { planId: String(planId) }, user, world }),
      )
      if (!teams.length || teams.length > MOST_TEAMS) refuse(STATUS.refused, '请添加配将队伍')
      const answer: Post = { ...entry, islandId, season, content: '', parentId, plans: teams }
      // Goes in front, because paging and `userLastPlan` count on newest first.
      posts.unshift(answer)
      return { post: replyRecord(world, answer, user) }
    }
    if (!SEASONS.includes(fields.season ?? '')) refuse(STATUS.refused, '请选择赛季')
    const post: Post = {
      ...entry,
      islandId: Number(fields.islandId),
      season: fields.season!,
      content: fields.content ?? '',
      plans: [],
    }
    posts.unshift(post)
    return { post: helpRecord(world, post) }
  },
  '/threekingdom/post/userLastPlan'({ fields, user, world }) {
    const { posts } = games(world)
    const asked = new Set(posts.filter(({ uid }) => uid === Number(fields.otherUid)).map(({ id }) => id))
    // The first match is the latest answer that this user gave to a post of `otherUid`.
    const last = posts.find(({ uid, parentId = 0 }) => uid === user.uid && asked.has(parentId))
    return { list: last?.plans.map((plan) => planRecord(plan, user)) ?? [] }
  },

  '/threekingdom/plan/get': {
    open: (call) => ({ generalPlanVO: planRecord(planFor(call), call.user) }),
  },
  '/threekingdom/plan/save'({ fields, user, world }) {
    const plan: KeptPlan = { id: world.nextNumber(), uid: user.uid, ...planOf(fields), likes: new Set() }
    games(world).plans.push(plan)
    return { generalPlanVO: planRecord(plan, user) }
  },
  '/threekingdom/plan/update': (call) => ({
    generalPlanVO: planRecord(Object.assign(ownPlan(call), planOf(call.fields)), call.user),
  }),
  '/threekingdom/plan/delete'(call) {
    const game = games(call.world)
    const plan = ownPlan(call)
    // An answer that holds this plan still shows it, but `planFor` no longer finds it.
    game.plans = game.plans.filter((other) => other !== plan)
  },
  '/threekingdom/plan/like'(call) {
    const { likes } = planFor(call)
    // `delete` tells whether the like was there, so a second call takes back the first.
    if (!likes.delete(call.user.uid)) likes.add(call.user.uid)
  },

  '/threekingdom/common/listSeason': { open: () => ({ list: SEASONS }) },
  '/threekingdom/common/task/list': {
    open: ({ fields, user, world }) => ({ list: tasksOf(world, fields.season, user?.uid) }),
  },
  '/threekingdom/common/task/get': {
    open({ fields, user, world }) {
      const task = SEASONS.flatMap((season) => tasksOf(world, season, user?.uid)).find(
        ({ id }) => id === Number(fields.id),
      )
      return { task: task ?? refuse(STATUS.refused, '任务不存在') }
    },
  },
  '/threekingdom/common/task/setFinished'({ fields, user, world }) {
    const { season = '', taskId } = fields
    const task = tasksOf(world, season, user.uid).find(({ id }) => id === Number(taskId))
    // Status 1 is the next task in order. A finished, later or unknown one is refused, which is
    // what lets progress be a bare count.
    if (task?.status !== 1) refuse(STATUS.refused, '任务还不能完成')
    const { progress } = games(world)
    const key = `${user.uid} ${season}`
    progress.set(key, (progress.get(key) ?? 0) + 1)
    return { list: tasksOf(world, season, user.uid) }
  },
}
