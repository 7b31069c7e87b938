/*
 * Runs the votes of an island: listing, creating, joining, showing who chose what, and deleting.
 * `startedKind` keeps the votes, and `plant` fills its list from `PLANS` for a new world. Calls
 * that name a vote go through `voteOf`, which checks that the user may see it before the handler
 * checks anything else. Status and counts aren't stored: `statusOf` derives the status from the
 * clock and `record` counts the ballots, so casting a vote changes nothing but `ballots`.
 */
import type { Vote, VoteDetail, VoteSummary, Voter } from '../../../app/gadget/vote/api'
import { STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { islandOf } from '../lookup'
import { pageOf } from '../paging'
import { facesIn, flag } from '../records'
import type { Account, Island } from '../types'
import type { World } from '../world'
import { castOf, JOIN, mayJoin, numbersIn, startedKind, startedPage } from './started'

const MODE = { text: 1, pictures: 2 }
const OPEN = 1
const ENDED = 2
const COUNTING = 3
const DELETED = -1
/** How long the service counts once a vote is over. */
const COUNTING_TIME = 4000
const MOST_OPTIONS = 100

/**
 * A vote as it is kept. Option ids are 1, 2, 3 and so on, and ballots refer to them.
 */
interface StoredVote {
  id: number
  islandId: number
  uid: number
  topic: string
  mode: number
  options: { id: number; content: string; image?: string }[]
  /** What each voter has chosen. */
  ballots: Map<number, number[]>
  maxSelect: number
  /**
   * Anything but 0 hides who voted, from the author as well.
   */
  anonymous: number
  joinMode: number
  /**
   * Count just when `joinMode` is `JOIN.roles`, as `lowestLevel` does for `JOIN.level`.
   */
  roleIds: number[]
  /**
   * Anything but 0 shows the vote only to its author and to those who may join.
   */
  joinerVisible: number
  lowestLevel: number
  expireTime: number
  isDeleted?: boolean
}

type Reader = Pick<Call<Account | undefined>, 'world' | 'user'>

const HOUR = 3_600_000

/** A vote as it is seeded; `shares` says how many chose each option. */
interface VotePlan extends Partial<Omit<StoredVote, 'options' | 'roleIds'>> {
  topic: string
  options: string[]
  shares: number[]
  /**
   * Milliseconds from the time of seeding; negative for a vote that is already over.
   */
  endsIn: number
  /**
   * Titles of roles, which `plant` turns into the ids that the island gives them.
   */
  roles?: string[]
}

const PLANS: VotePlan[] = [
  {
    topic: '今晚八点的团本，先打哪一个？',
    options: ['潮汐钟楼', '回声矿井', '旧王陵（英雄）', '都行，听指挥'],
    shares: [7, 3, 2, 1],
    endsIn: 5 * HOUR,
    anonymous: 0,
  },
  {
    topic: '公会新徽章，选两个你最喜欢的',
    options: ['云上灯塔', '抱猫的骑士', '迷路的罗盘', '团长的黑眼圈'],
    shares: [5, 8, 4, 6],
    endsIn: 50 * HOUR,
    mode: MODE.pictures,
    maxSelect: 2,
    anonymous: 0,
  },
  {
    topic: '十级以上的老朋友：下赛季还要不要保留周六的固定团？',
    options: ['保留', '改到周日', '取消，自由组队'],
    shares: [4, 6, 1],
    endsIn: 30 * HOUR,
    joinMode: JOIN.level,
    lowestLevel: 10,
  },
  {
    topic: '攻略组内部：新副本攻略谁来写？',
    options: ['七海Nana', '星野', '深海鱼'],
    shares: [1, 1],
    endsIn: 20 * HOUR,
    joinMode: JOIN.roles,
    roles: ['攻略组'],
    joinerVisible: 1,
  },
  {
    topic:
      '上周活动复盘：大家觉得哪一环节最需要改？可以想想报名、集合、分组、打法讲解和战利品分配，选一个最让你皱眉头的。结果会直接写进下一次活动的安排里，所以请认真选，不要全都点第一个。',
    options: ['报名太早截止', '集合等太久', '分组没人说话', '讲解太快', '分配规则看不懂'],
    shares: [3, 9, 2, 4, 1],
    endsIn: -26 * HOUR,
    anonymous: 0,
  },
  ...Array.from({ length: 14 }, (_, week): VotePlan => ({
    topic: `第${14 - week}周团本时间`,
    options: ['周六下午', '周六晚上', '周日下午'],
    shares: [(week % 4) + 1, ((week * 3) % 7) + 1, (week % 3) + 2],
    endsIn: -(week + 1) * 168 * HOUR,
  })),
]

/**
 * Makes a stored vote from a plan. Whatever the plan sets wins over the defaults, because it is
 * spread after them, while options, ballots, roles and end are worked out last.
 */
function plant(world: World, island: Island, plan: VotePlan, place: number): StoredVote {
  const { options, shares, endsIn, roles = [], ...fields } = plan
  const { uid: author, joiners: voters } = castOf(world, island, place, endsIn)
  const ballots = new Map<number, number[]>()
  let next = 0
  for (const [option, share] of shares.entries()) {
    for (let count = 0; count < share; count++) {
      // `next` runs on from one option to the next, so voters take turns: with shares 7, 3, 2, 1
      // and at least thirteen voters, nobody votes twice. With fewer it starts over, and a voter
      // gets a further choice.
      const uid = voters[next++ % voters.length]!
      ballots.set(uid, [...(ballots.get(uid) ?? []), option + 1])
    }
  }
  return {
    id: world.nextNumber(),
    islandId: island.id,
    uid: author,
    mode: MODE.text,
    maxSelect: 1,
    anonymous: 1,
    joinMode: JOIN.everybody,
    joinerVisible: 0,
    lowestLevel: 0,
    ...fields,
    options: options.map((content, index) => ({
      id: index + 1,
      content,
      image: `${world.origin}/picture/photo/${encodeURIComponent(content)}.png`,
    })),
    ballots,
    roleIds: island.roles.filter(({ title }) => roles.includes(title)).map(({ id }) => id),
    expireTime: Date.now() + endsIn,
  }
}

const started = startedKind('votes', (world, island) =>
  PLANS.map((plan, place) => plant(world, island, plan, place)),
)

/**
 * Deletion comes before the clock. One second after the end a vote is still counting, and from
 * 4000 ms on it has ended.
 */
function statusOf({ expireTime, isDeleted }: StoredVote): number {
  if (isDeleted) return DELETED
  const over = Date.now() - expireTime
  if (over < 0) return OPEN
  return over < COUNTING_TIME ? COUNTING : ENDED
}

/**
 * `mode` has to be replaced: in a vote it means text or pictures, while `mayJoin` expects who may
 * join. Both use 2, so without this a vote with pictures would be taken for one limited to roles.
 */
const canJoin = (island: Island, uid: number, vote: StoredVote) =>
  mayJoin(island, uid, { ...vote, mode: vote.joinMode })
const isVisible = (island: Island, uid: number, vote: StoredVote) =>
  !vote.joinerVisible || vote.uid === uid || canJoin(island, uid, vote)

/**
 * The row of a list. A vote that the user may not see is still listed, with `visible` false;
 * `voteOf` is what refuses to open it.
 */
function summary({ world, user }: Reader, island: Island, vote: StoredVote): VoteSummary {
  const { id, islandId, uid, topic, joinMode, roleIds, joinerVisible, lowestLevel, expireTime } = vote
  const { nickName, avatarUrl } = facesIn(world, island, uid)
  return {
    id,
    islandId,
    uid,
    nickName,
    avatarUrl,
    topic,
    joinMode,
    roleIdStr: roleIds.join(),
    roleTitleList: island.roles.filter((role) => roleIds.includes(role.id)).map(({ title }) => title),
    joinerVisible: flag(joinerVisible),
    lowestLevel,
    expireTime,
    status: statusOf(vote),
    visible: isVisible(island, user?.uid ?? 0, vote),
  }
}

/**
 * Adds what depends on the ballots. An option counts the ballots that contain it, so where two
 * choices are allowed the counts can add up to more than the number of voters.
 */
function record(reader: Reader, island: Island, vote: StoredVote): Vote {
  const uid = reader.user?.uid ?? 0
  const chosen = vote.ballots.get(uid)
  return {
    ...summary(reader, island, vote),
    mode: vote.mode,
    maxSelect: vote.maxSelect,
    anonymous: vote.anonymous,
    optionList: vote.options.map((option) => ({
      ...option,
      countSelect: [...vote.ballots.values()].filter((ballot) => ballot.includes(option.id)).length,
      selected: flag(chosen?.includes(option.id)),
    })),
    joined: flag(chosen),
    canJoin: flag(canJoin(island, uid, vote)),
  }
}

const page = (call: Call<Account | undefined>, island: Island, votes: StoredVote[]) =>
  startedPage(call, votes, (vote) => summary(call, island, vote))

/** The vote that a call names, if the user may see it. */
function voteOf({ params, world, user }: Pick<Call<Account | undefined>, 'params' | 'world' | 'user'>) {
  // Searches all islands, because these addresses hold just the id of the vote. Deleted votes are
  // found too, and their status says so.
  const vote =
    started.all(world).find(({ id }) => id === Number(params.voteId)) ?? refuse(STATUS.refused, '投票不存在')
  // `islandOf` works on a call, so it gets one made up with the island of the vote.
  const island = islandOf({ params: {}, fields: { islandId: String(vote.islandId) }, world, user })
  if (!isVisible(island, user?.uid ?? 0, vote)) refuse(STATUS.noPermission, '没有权限')
  return { vote, island }
}

/** The options of a new vote, as its form sends them. */
function optionsIn({ optionJson = '[]', mode }: Call['fields']): StoredVote['options'] {
  const options = JSON.parse(optionJson) as StoredVote['options']
  // Ids must match the places, which makes them unique and lets ballots refer to them. Content
  // takes 1 to 16 characters, and a vote with pictures needs an image for each option.
  const isWhole = options.every(
    ({ id, content, image }, place) =>
      id === place + 1 && content && content.length <= 16 && (Number(mode) !== MODE.pictures || image),
  )
  // An empty list passes `every`, so it is this lower bound of two that refuses it.
  return isWhole && options.length >= 2 && options.length <= MOST_OPTIONS
    ? options
    : refuse(STATUS.refused, '投票选项有误')
}

export const votes: Endpoints = {
  ...started.endpoints,
  '/island/v4/islands/{islandId}/votes': {
    open(call) {
      const island = islandOf(call)
      const { otherUid } = call.fields
      // The live list, newest first. `startedPage` leaves out the deleted ones later.
      const all = started.in(call.world, island)
      return page(call, island, otherUid ? all.filter(({ uid }) => uid === Number(otherUid)) : all)
    },
  },
  '/island/v4/islands/{islandId}/votes/user/joined'(call) {
    const island = islandOf(call)
    const uid = Number(call.fields.otherUid)
    return page(
      call,
      island,
      started.in(call.world, island).filter(({ ballots }) => ballots.has(uid)),
    )
  },
  '/island/v4/islands/{islandId}/votes/create'(call) {
    const { fields, user, world } = call
    const island = islandOf(call)
    if (!started.mayStart(world, island, user.uid)) refuse(STATUS.noPermission, '没有权限发起投票')
    if (!fields.topic) refuse(STATUS.refused, '投票主题不能为空')
    // Written as a negation so that a missing or unreadable time, which becomes NaN, is refused as
    // well.
    if (!(Number(fields.expireTime) > Date.now())) refuse(STATUS.refused, '结束时间必须大于当前时间')
    const vote: StoredVote = {
      id: world.nextNumber(),
      islandId: island.id,
      uid: user.uid,
      topic: fields.topic ?? '',
      mode: Number(fields.mode),
      options: optionsIn(fields),
      ballots: new Map(),
      maxSelect: Number(fields.maxSelect) || 1,
      anonymous: Number(fields.anonymous),
      joinMode: Number(fields.joinMode),
      roleIds: numbersIn(fields.roleIdStr),
      joinerVisible: Number(fields.joinerVisible) || 0,
      lowestLevel: Number(fields.lowestLevel) || 0,
      expireTime: Number(fields.expireTime),
    }
    // Changes the kept list itself; in front, since it is newest first.
    started.in(world, island).unshift(vote)
    return { vote: record(call, island, vote) }
  },
  '/island/v4/votes/{voteId}': {
    open(call): VoteDetail {
      const { vote, island } = voteOf(call)
      const { id, uid, title } = island
      return { vote: record(call, island, vote), island: { id, uid, title } }
    },
  },
  '/island/v4/votes/{voteId}/join'(call) {
    const { vote, island } = voteOf(call)
    const { uid } = call.user
    const chosen = JSON.parse(call.fields.selectOptionJson ?? '[]') as number[]
    // Worked out here but used last, so a vote that is over or already cast is reported before a
    // bad choice.
    const isValid = chosen.every((id) => vote.options.some((option) => option.id === id))
    if (statusOf(vote) !== OPEN) refuse(STATUS.refused, '投票已结束')
    if (!canJoin(island, uid, vote)) refuse(STATUS.noPermission, '没有权限参与投票')
    // A ballot is final: no call replaces one or takes it back.
    if (vote.ballots.has(uid)) refuse(STATUS.refused, '你已经投过票了')
    if (!chosen.length || chosen.length > vote.maxSelect || !isValid) refuse(STATUS.refused, '请选择投票')
    vote.ballots.set(uid, chosen)
  },
  '/island/v4/votes/{voteId}/options/{optionId}/users'(call) {
    const { vote, island } = voteOf(call)
    if (vote.anonymous) refuse(STATUS.noPermission, '匿名投票不能查看投票人')
    // In the order in which people voted, as a `Map` keeps it. Names and pictures are then looked
    // up just for the page given.
    const uids = [...vote.ballots].flatMap(([uid, ids]) =>
      ids.includes(Number(call.params.optionId)) ? [uid] : [],
    )
    const { list, ...rest } = pageOf(uids, call.fields.context, Number(call.fields.size) || 10)
    const voters = list.map((uid): Voter => {
      const { avatarUrl, nickName } = facesIn(call.world, island, uid)
      return { avatarUrl, nickName }
    })
    return { ...rest, list: voters }
  },
  '/islandGadget/votes/{voteId}/delete'(call) {
    const { vote, island } = voteOf(call)
    // Whoever started the vote may delete it, and so may the user whose uid the island carries.
    if (vote.uid !== call.user.uid && island.uid !== call.user.uid) refuse(STATUS.noPermission, '没有权限')
    // The vote stays in the list with its ballots. The mark hides it from pages and makes
    // `statusOf` give `DELETED`, which also stops further joining.
    vote.isDeleted = true
  },
}
