/*
 * Runs lotteries in memory, from seeding or creation through joining to the draw and the winners'
 * claims. A lottery's status is not stored: statusOf works it out from the clock, and the first
 * call that comes late enough also draws the winners. Code that reads winners therefore needs
 * statusOf to have run before, which lotteryOf and summary see to. The tickets map, filled by
 * giveTickets, is both the list of joiners and the weights for draw. Answers are built by summary
 * for lists and by record for a single lottery.
 */
import type {
  Lottery,
  LotteryDetail,
  LotterySummary,
  LotteryTicket,
  LotteryWinner,
  TicketRankEntry,
} from '../../../app/gadget/lottery/api'
import { STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { islandOf } from '../lookup'
import { numberedPage, pageOf } from '../paging'
import { facesIn, flag, rolesOf } from '../records'
import type { Account, Island } from '../types'
import type { World } from '../world'
import { BIZ, ledgerOf, movePoints } from './points-ledger'
import { castOf, holds, isAdmin, JOIN, mayJoin, numbersIn, startedKind, startedPage } from './started'

/**
 * A lottery by time ends at its endTime. One by count ends as soon as maxJoinerAmount have joined,
 * or at endTime if that comes first.
 */
const METHOD = { time: 1, count: 2 }
/**
 * With friends, a joiner who came through another joiner's link earns that one a ticket; see
 * giveTickets.
 */
const MODE = { ...JOIN, friends: 4 }
const OPEN = 1
const DRAWN = 2
const DRAWING = 3
/**
 * The end state of a lottery marked isBroken, reached in place of DRAWN.
 */
const FAILED = -2
const TICKET = { joining: 1, friend: 2, role: 3 }
const NOT_MEMBER = -15001
const TOO_FEW_POINTS = -15208
/** How long the service draws once a lottery is over. */
const DRAWING_TIME = 4000
/** How many winners of a prize the lottery's own record names. */
const NAMED = 10
const MOST_REWARDS = 9

interface StoredLottery {
  /**
   * The id as text, and the one to compare by, since as a number it loses digits.
   */
  ids: string
  islandId: number
  uid: number
  content: string
  /** JSON text. */
  imageUrls: string
  /**
   * Ranks count from 1 without gaps; winners point to their prize by rank.
   */
  rewards: { rank: number; name: string; amount: number }[]
  type: number
  /** When it is drawn, or at the latest. */
  endTime: number
  /**
   * Has an effect only when type is METHOD.count; 0 otherwise means no number was set.
   */
  maxJoinerAmount: number
  isPrivate: number
  mode: number
  roleIds: number[]
  lowestLevel: number
  /** JSON text. */
  rolesTicketConfig: string
  needCollect: number
  collectDesc: string
  /** 0 when joining costs nothing. */
  points: number
  /** What each joiner has got tickets for, in the order of joining. */
  tickets: Map<number, LotteryTicket[]>
  /** When enough had joined. */
  fullTime?: number
  /** The prize of each winner; missing before the draw. */
  winners?: Map<number, { rank: number; awardMark?: string }>
  isBroken?: boolean
  /**
   * A deleted lottery is marked, not removed, and lotteryOf no longer finds it.
   */
  isDeleted?: boolean
}

/**
 * What the builders of answers need from a call. The user may be missing, because some of the
 * endpoints also answer visitors who aren't signed in.
 */
type Reader = Pick<Call<Account | undefined>, 'world' | 'user'>

const HOUR = 3_600_000
/** A lottery as it is seeded. */
interface LotteryPlan extends Partial<Omit<StoredLottery, 'rewards' | 'tickets' | 'roleIds'>> {
  /**
   * Ranks are left out here; plant numbers the prizes in the order they are listed.
   */
  rewards: [name: string, amount: number][]
  joiners: number
  /**
   * Milliseconds from the moment of seeding; a negative value makes a lottery that is already
   * over.
   */
  endsIn: number
  pictures?: string[]
  roles?: string[]
  /**
   * Extra tickets for holders of the island's second role.
   */
  bonus?: number
}

const PLANS: LotteryPlan[] = [
  {
    rewards: [
      ['限定机械键盘', 1],
      ['公会徽章抱枕', 3],
      ['云海明信片一套', 10],
    ],
    joiners: 17,
    endsIn: 26 * HOUR,
    mode: MODE.friends,
    bonus: 2,
    content:
      '周年庆第一弹！键盘是上个月团本首杀时大家投票选的配色，抱枕由七海Nana亲手画的图。\n中奖后请在三天内填写收件信息，过期就顺延到下一次活动；外地的朋友运费由公会出，海外地址请先私信我确认能不能寄到。',
    pictures: ['限定键盘', '徽章抱枕', '云海明信片'],
    needCollect: 1,
    collectDesc: '收件人、电话和地址',
  },
  {
    rewards: [['月卡一张', 2]],
    joiners: 7,
    endsIn: 3 * HOUR,
    type: METHOD.count,
    maxJoinerAmount: 20,
    points: 20,
    content: '人满就开。',
  },
  { rewards: [['攻略组专属头衔', 1]], joiners: 2, endsIn: 50 * HOUR, mode: MODE.roles, roles: ['攻略组'] },
  { rewards: [['老玩家纪念章', 5]], joiners: 4, endsIn: 70 * HOUR, mode: MODE.level, lowestLevel: 10 },
  {
    rewards: [
      ['夜宵基金', 12],
      ['安慰奖：一句晚安', 3],
    ],
    joiners: 19,
    endsIn: -20 * HOUR,
    needCollect: 1,
    collectDesc: '想吃什么',
  },
  { rewards: [['没人要的旧鼠标垫', 1]], joiners: 0, endsIn: -40 * HOUR },
  { rewards: [['手滑发错的奖品', 1]], joiners: 6, endsIn: -60 * HOUR, isBroken: true },
  ...Array.from({ length: 9 }, (_, week): LotteryPlan => ({
    rewards: [[`第${9 - week}周出勤奖`, 1 + (week % 3)]],
    joiners: 4 + week,
    endsIn: -(week + 1) * 168 * HOUR,
  })),
]

function plant(world: World, island: Island, plan: LotteryPlan, place: number): StoredLottery {
  // The keys that exist only in a plan are taken out here, so that the remaining fields can be
  // spread over the defaults at the end of the new lottery.
  const { rewards, joiners, endsIn, pictures = [], roles = [], bonus = 0, ...fields } = plan
  const { uid: author, joiners: candidates } = castOf(world, island, place, endsIn)
  // The second role gets the bonus; on an island with fewer roles the bonus is dropped.
  const [, role] = island.roles
  const lottery: StoredLottery = {
    ids: world.nextId(),
    islandId: island.id,
    uid: author,
    content: '',
    imageUrls: JSON.stringify(
      pictures.map((name) => `${world.origin}/picture/photo/${encodeURIComponent(name)}.png`),
    ),
    rewards: rewards.map(([name, amount], index) => ({ rank: index + 1, name, amount })),
    type: METHOD.time,
    endTime: Date.now() + endsIn,
    maxJoinerAmount: 0,
    isPrivate: 0,
    mode: MODE.everybody,
    roleIds: island.roles.filter(({ title }) => roles.includes(title)).map(({ id }) => id),
    lowestLevel: 0,
    rolesTicketConfig: bonus && role ? JSON.stringify([{ roleId: role.id, count: bonus }]) : '',
    needCollect: 0,
    collectDesc: '',
    points: 0,
    tickets: new Map(),
    ...fields,
  }
  // Comes after the object is complete, because giveTickets reads its mode, endTime and
  // rolesTicketConfig. If there are fewer candidates than planned joiners, all of them join.
  for (const uid of candidates.slice(0, joiners)) giveTickets(world, island, lottery, uid)
  return lottery
}

const started = startedKind('lotteries', (world, island) =>
  PLANS.map((plan, place) => plant(world, island, plan, place)),
)

/** One ticket for joining, those of the joiner's roles, and one for the friend whose link it was. */
function giveTickets(world: World, island: Island, lottery: StoredLottery, uid: number, sharerUid = 0) {
  // Capped at the end, so that seeded lotteries of the past don't show tickets given after they
  // closed.
  const createTime = Math.min(Date.now(), lottery.endTime)
  const bonuses = JSON.parse(lottery.rolesTicketConfig || '[]') as { roleId: number; count: number }[]
  // Each bonus role the joiner holds becomes one entry worth count tickets. Number accepts ids and
  // counts that a form sent as text.
  const fromRoles = bonuses
    .filter(({ roleId }) => holds(island, uid, [Number(roleId)]))
    .map(({ roleId, count }) => {
      const title = island.roles.find(({ id }) => id === Number(roleId))?.title
      return { type: TICKET.role, title, count: Number(count), createTime }
    })
  // A Map keeps the order of insertion, so its keys stay in the order of joining.
  lottery.tickets.set(uid, [{ type: TICKET.joining, createTime }, ...fromRoles])
  // Sharing with oneself earns nothing.
  if (lottery.mode !== MODE.friends || sharerUid === uid) return
  const title = facesIn(world, island, uid).nickName
  // A sharer who hasn't joined has no list and gets no ticket; the same goes for 0 or NaN when
  // there was no link.
  lottery.tickets.get(sharerUid)?.push({ type: TICKET.friend, title, count: 1, createTime })
}

/**
 * An entry without a count is one ticket, and no list at all is 0. Joining plus a role bonus of 2
 * makes 3, and a friend's ticket makes it 4.
 */
const countOf = (tickets: LotteryTicket[] = []) => tickets.reduce((sum, { count }) => sum + (count ?? 1), 0)

/** Every ticket has the same chance; nobody wins twice. */
function draw({ rewards, tickets }: StoredLottery): NonNullable<StoredLottery['winners']> {
  const winners: NonNullable<StoredLottery['winners']> = new Map()
  for (const { rank, amount } of rewards) {
    // Capped at the joiners who haven't won yet, so the box below is never empty. With 12 joiners
    // and prizes of 1, 3 and 10, the last one goes to 8 people.
    for (let left = Math.min(amount, tickets.size - winners.size); left > 0; left--) {
      // The box holds each uid once per ticket and is refilled for every draw without the earlier
      // winners. With 3 tickets against 1, the first joiner wins three times out of four.
      const box = [...tickets].flatMap(([uid, given]) =>
        winners.has(uid) ? [] : Array.from({ length: countOf(given) }, () => uid),
      )
      winners.set(box[Math.floor(Math.random() * box.length)]!, { rank })
    }
  }
  return winners
}

function statusOf({ isWorkHeld }: World, lottery: StoredLottery): number {
  // Milliseconds since the end, negative before it. Without fullTime, Infinity leaves endTime to
  // decide. If it filled up a second ago, this is 1000 and the status is DRAWING, even with
  // endTime still an hour away.
  const over = Date.now() - Math.min(lottery.endTime, lottery.fullTime ?? Infinity)
  if (over < 0) return OPEN
  // isWorkHeld keeps a finished lottery in this state for as long as it is set.
  if (over < DRAWING_TIME || isWorkHeld) return DRAWING
  // Tested before the draw, so a broken lottery never gets winners.
  if (lottery.isBroken) return FAILED
  // Assigned only when missing: the first draw stands, and later requests can't change who won.
  lottery.winners ??= draw(lottery)
  return DRAWN
}

/**
 * Also draws the winners when that is due, through statusOf. The end time goes out under one of
 * two names, depending on the type.
 */
function summary({ world }: Reader, island: Island, lottery: StoredLottery): LotterySummary {
  const { ids, islandId, uid, type, endTime, maxJoinerAmount, tickets, rewards } = lottery
  const { nickName, avatarUrl } = facesIn(world, island, uid)
  return {
    // Too large to be exact.
    id: Number(ids),
    ids,
    islandId,
    uid,
    nickName,
    avatarUrl,
    rewardList: rewards,
    type,
    ...(type === METHOD.time ? { expireTime: endTime } : { lastExpireTime: endTime }),
    maxJoinerAmount,
    countCurrentJoiner: tickets.size,
    status: statusOf(world, lottery),
  }
}

/** Only the publisher learns where prizes go. */
function winnersOf({ world, user }: Reader, island: Island, lottery: StoredLottery, wanted: number) {
  // Winners come in the order they were drawn, and before the draw there are none. The risk flag
  // is sample data: uid 14 has it, uid 15 doesn't.
  return [...(lottery.winners ?? [])]
    .filter(([, { rank }]) => rank === wanted)
    .map(([uid, { awardMark }]): LotteryWinner => {
      const { nickName, avatarUrl } = facesIn(world, island, uid)
      return {
        uid,
        nickName,
        avatarUrl,
        risk: flag(uid % 7 === 0),
        ...(user?.uid === lottery.uid && { awardMark }),
      }
    })
}

function record(reader: Reader, island: Island, lottery: StoredLottery): Lottery {
  // 0 stands for a visitor who isn't signed in, who then shows as not joined and without a prize.
  const uid = reader.user?.uid ?? 0
  // Must come before winners is read below: summary may be what triggers the draw, and the answer
  // would otherwise say DRAWN without naming anyone.
  const brief = summary(reader, island, lottery)
  const { content, imageUrls, mode, rolesTicketConfig, isPrivate, needCollect, collectDesc, points } = lottery
  const won = lottery.winners?.get(uid)
  return {
    ...brief,
    content,
    imageUrls,
    mode,
    rolesTicketConfig,
    isPrivate,
    needCollect,
    collectDesc,
    rewardList: lottery.rewards.map((reward) => {
      const winners = winnersOf(reader, island, lottery, reward.rank)
      // drawnCount covers all winners of the prize, the list only the first few: a prize with 12
      // winners counts 12 and names 10.
      return { ...reward, drawnCount: winners.length, userInfoList: winners.slice(0, NAMED) }
    }),
    roleIdStr: lottery.roleIds.join(),
    lowestLevel: lottery.lowestLevel,
    isPoint: flag(points),
    points,
    joined: flag(lottery.tickets.has(uid)),
    ticketCount: countOf(lottery.tickets.get(uid)),
    wonRank: won?.rank ?? 0,
    hasMark: flag(won?.awardMark !== undefined),
    awardMark: won?.awardMark,
    winnerList: [...(lottery.winners?.keys() ?? [])],
    joinedUserList: [...lottery.tickets.keys()].map((joiner) => ({
      uid: joiner,
      avatarUrl: facesIn(reader.world, island, joiner).avatarUrl,
    })),
  }
}

const page = (call: Call<Account | undefined>, island: Island, lotteries: StoredLottery[]) =>
  startedPage(call, lotteries, (lottery) => summary(call, island, lottery))

/** The lottery that a call names. */
function lotteryOf({
  params,
  fields,
  world,
  user,
}: Pick<Call<Account | undefined>, 'params' | 'fields' | 'world' | 'user'>) {
  const ids = params.lotteryId ?? fields.lotteryId
  const lottery =
    started.all(world).find((one) => one.ids === ids && !one.isDeleted) ??
    refuse(STATUS.refused, '抽奖不存在')
  // Called for its effect: if the draw is due it happens now, so callers can read winners straight
  // away.
  statusOf(world, lottery)
  return {
    lottery,
    island: islandOf({ params: {}, fields: { islandId: String(lottery.islandId) }, world, user }),
  }
}

function ownLottery(call: Call) {
  const found = lotteryOf(call)
  // Only the publisher passes; administrators don't, unlike in the delete endpoint.
  return found.lottery.uid === call.user.uid ? found : refuse(STATUS.noPermission, '没有权限')
}

/** The prizes of a new lottery, as its form sends them. */
function rewardsIn({ rewardJson = '[]' }: Call['fields']): StoredLottery['rewards'] {
  const rewards = JSON.parse(rewardJson) as { rank: number; name: string; amount: string }[]
  // Ranks must run 1, 2, 3 in the order sent, names have 1 to 16 characters, and amounts are 1 to
  // 5 digits.
  const isWhole = rewards.every(
    ({ rank, name, amount }, place) =>
      rank === place + 1 && name && name.length <= 16 && /^\d{1,5}$/.test(amount),
  )
  // The length needs its own test, because every is true for an empty list.
  return isWhole && rewards.length && rewards.length <= MOST_REWARDS
    ? rewards.map((reward) => ({ ...reward, amount: Number(reward.amount) }))
    : refuse(STATUS.refused, '奖品信息有误')
}

export const lotteries: Endpoints = {
  ...started.endpoints,
  '/islandGadget/{islandId}/lotteries': {
    open(call) {
      const island = islandOf(call)
      const { otherUid } = call.fields
      const all = started.in(call.world, island)
      // Private lotteries are left out of the general list but are included when one publisher's
      // are asked for.
      const listed = otherUid
        ? all.filter(({ uid }) => uid === Number(otherUid))
        : all.filter(({ isPrivate }) => !isPrivate)
      return page(call, island, listed)
    },
  },
  '/islandGadget/{islandId}/listIslandLotteryUserJoined'(call) {
    const island = islandOf(call)
    const { otherUid, type } = call.fields
    const joined = started.in(call.world, island).filter((lottery) => {
      // Draws first if it is due; otherwise a lottery that has just ended would be missing from
      // the list of those won.
      statusOf(call.world, lottery)
      return (type === '1' ? lottery.winners : lottery.tickets)?.has(Number(otherUid))
    })
    return page(call, island, joined)
  },
  '/island/v4/islands/{islandId}/lotteries/create'(call) {
    const { fields, user, world } = call
    const island = islandOf(call)
    if (!started.mayStart(world, island, user.uid)) refuse(STATUS.noPermission, '没有权限发起抽奖')
    const type = Number(fields.type)
    const endTime = Number(type === METHOD.time ? fields.expireTime : fields.lastExpireTime)
    // Written as a negation so that NaN, from a missing or unreadable time, is refused as well.
    if (!(endTime > Date.now())) refuse(STATUS.refused, '开奖时间必须大于当前时间')
    const maxJoinerAmount = Number(fields.maxJoinerAmount) || 0
    // A lottery by count needs a number to reach, while one by time may go without.
    if (type === METHOD.count && maxJoinerAmount < 1) refuse(STATUS.refused, '开奖人数有误')
    const lottery: StoredLottery = {
      ids: world.nextId(),
      islandId: island.id,
      uid: user.uid,
      content: fields.content ?? '',
      imageUrls: fields.imageUrls ?? '[]',
      rewards: rewardsIn(fields),
      type,
      endTime,
      maxJoinerAmount,
      isPrivate: Number(fields.isPrivate) || 0,
      mode: Number(fields.mode) || MODE.everybody,
      roleIds: numbersIn(fields.roleIdStr),
      lowestLevel: Number(fields.lowestLevel) || 0,
      rolesTicketConfig: fields.rolesTicketConfig ?? '',
      needCollect: Number(fields.needCollect) || 0,
      collectDesc: fields.collectDesc ?? '',
      points: Number(fields.isPoint) ? Number(fields.points) : 0,
      tickets: new Map(),
    }
    // New lotteries go to the front. rewardsIn has run by now, so one with bad prizes is refused
    // before it is stored.
    started.in(world, island).unshift(lottery)
    return { lottery: record(call, island, lottery) }
  },
  '/island/v4/lotteries/{lotteryId}': {
    open(call): LotteryDetail {
      const { lottery, island } = lotteryOf(call)
      const { id, uid, title, coverUrl } = island
      const member = island.members.get(call.user?.uid ?? 0)
      return {
        lottery: record(call, island, lottery),
        island: { id, uid, title, coverUrl },
        member: member && { uid: member.uid, level: member.level, roles: rolesOf(island, member) },
      }
    },
  },
  '/island/v4/lotteries/{lotteryId}/join'(call) {
    const { lottery, island } = lotteryOf(call)
    const { uid } = call.user
    const member = island.members.get(uid)
    if (!call.fields.rid?.startsWith('kvrid')) refuse(STATUS.refused, '验证已失效，请重试')
    if (statusOf(call.world, lottery) !== OPEN) refuse(STATUS.refused, '抽奖已结束')
    // The return tells TypeScript that member exists from here on.
    if (!member) return refuse(NOT_MEMBER, '你还没加群')
    if (!mayJoin(island, uid, lottery)) refuse(STATUS.refused, '不满足抽奖条件')
    if (lottery.tickets.has(uid)) refuse(STATUS.refused, '你已经参与过了')
    // The last check before anything changes, so a refused attempt costs no points and leaves no
    // ticket.
    if (member.points < lottery.points) refuse(TOO_FEW_POINTS, '积分不足')
    // The price is passed as a negative amount. Free lotteries skip this and make no entry in the
    // ledger.
    if (lottery.points) movePoints(ledgerOf(call, island), member, -lottery.points, { bizType: BIZ.lottery })
    giveTickets(call.world, island, lottery, uid, Number(call.fields.sharedUid))
    // Tested after the new tickets are in, so the joiner who completes the number counts: with 20
    // wanted, the twentieth sets fullTime. From that moment the status is no longer OPEN, and the
    // next attempt is refused.
    if (lottery.type === METHOD.count && lottery.tickets.size >= lottery.maxJoinerAmount)
      lottery.fullTime = Date.now()
    return { lottery: record(call, island, lottery) }
  },
  '/island/v4/lotteries/{lotteryId}/update'(call) {
    const { lottery } = ownLottery(call)
    if (statusOf(call.world, lottery) !== OPEN) refuse(STATUS.refused, '抽奖已结束')
    // Both fields are replaced together; one that isn't sent is emptied, not kept.
    lottery.content = call.fields.content ?? ''
    lottery.imageUrls = call.fields.imageUrls ?? '[]'
  },
  '/islandGadget/lotteries/{lotteryId}/delete'(call) {
    const { lottery, island } = lotteryOf(call)
    const { uid } = call.user
    // Publishers may delete their lottery until someone joins; after that it takes an
    // administrator.
    const isOwnAndEmpty = lottery.uid === uid && lottery.tickets.size === 0
    if (!isOwnAndEmpty && !isAdmin(island, uid)) refuse(STATUS.noPermission, '没有权限')
    lottery.isDeleted = true
  },

  '/island/v4/lotteries/{lotteryId}/user/tickets': (call) => ({
    list: lotteryOf(call).lottery.tickets.get(call.user.uid) ?? [],
  }),
  '/island/v4/lotteries/{lotteryId}/tickets/rank'(call) {
    const { lottery, island } = lotteryOf(call)
    if (lottery.uid !== call.user.uid && !isAdmin(island, call.user.uid))
      refuse(STATUS.noPermission, '没有权限')
    // Someone who hasn't joined gets an empty page, not a refusal.
    const tickets = lottery.tickets.get(Number(call.fields.userId)) ?? []
    return pageOf(tickets, call.fields.context, Number(call.fields.size) || 15)
  },
  '/island/v4/lotteries/{lotteryId}/tickets/lotteryCountRank': {
    open(call) {
      const { lottery, island } = lotteryOf(call)
      const rows = [...lottery.tickets].map(([uid, tickets]): TicketRankEntry => {
        const { nickName, avatarUrl } = facesIn(call.world, island, uid)
        return { id: uid, uid, nickName, avatarUrl, risk: flag(uid % 7 === 0), count: countOf(tickets) }
      })
      // sort is stable, so joiners with equally many tickets stay in the order of joining.
      rows.sort((one, other) => other.count! - one.count!)
      const { list, page: place } = numberedPage(rows, call.fields.page, Number(call.fields.size) || 15)
      // The page's numbers go out under other names than numberedPage gives them.
      return { list, page: { count: place.count, size: place.pageSize, p: place.pageIndex } }
    },
  },

  '/island/v4/lotteries/{lotteryId}/ranks/{rank}/users': {
    open(call) {
      const { lottery, island } = lotteryOf(call)
      const winners = winnersOf(call, island, lottery, Number(call.params.rank))
      return pageOf(winners, call.fields.context, Number(call.fields.size) || 20)
    },
  },
  '/island/v4/lotteries/{lotteryId}/add/award/mark'(call) {
    const won = lotteryOf(call).lottery.winners?.get(call.user.uid) ?? refuse(STATUS.refused, '你没有中奖')
    // The mark can be given once. The test is against undefined, so an empty mark also counts as
    // given, just as hasMark in record sees it.
    if (won.awardMark !== undefined) refuse(STATUS.refused, '领奖信息不可更改')
    won.awardMark = call.fields.awardMark ?? ''
  },
  '/g/v1/island/lottery/history/export'(call) {
    const { lottery, island } = ownLottery(call)
    // Rows follow the order of the prizes and, within one, of the draw. ownLottery has made sure
    // the caller is the publisher, so winnersOf includes the marks.
    const rows = lottery.rewards.flatMap(({ rank, name }) =>
      winnersOf(call, island, lottery, rank).map(({ nickName, awardMark = '' }) => [
        name,
        nickName,
        awardMark,
      ]),
    )
    // Each cell is put in quotes and quotes inside it are doubled, so commas, quotes and line
    // breaks in names or marks don't split a cell: 5" becomes "5""".
    const table = rows.map((row) => row.map((cell) => `"${cell.replaceAll('"', '""')}"`).join()).join('\n')
    return { excelUrl: call.storage.keep(`/kivo/lottery-${lottery.ids}.csv`, table) }
  },
}
