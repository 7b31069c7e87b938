/*
 * Runs an island's points: opening and configuring the system, signing in by keyword, transfers,
 * manual adjustments, rankings and the bill. Requests find the island and its ledger first, and
 * whatever moves points between a member and the pool goes through movePoints, which refuses
 * before it changes anything. Only opening, charging and burning set the pool directly, and that
 * is how the island's total changes. Settings must exist before they can be changed, so opening
 * comes first.
 */
import type {
  IslandPointsOverview,
  PointsBillFilter,
  PointsBotInfo,
  PointsRankingEntry,
} from '../../../app/gadget/currency/api'
import type { PointsConfig } from '../../../app/core/types'
import { PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { islandFor, islandOf, memberOf } from '../lookup'
import { pageOf } from '../paging'
import { may } from '../permissions'
import { facesIn } from '../records'
import type { Island, Member } from '../types'
import type { World } from '../world'
import { isOnSale, shelvesOf } from './mall-shelves'
import { BIZ, ledgerOf, movePoints, nameOf, newConfig, type PointsLedger } from './points-ledger'

const SHORT_RANKING = 3

const held = (island: Island) => [...island.members.values()].reduce((sum, member) => sum + member.points, 0)

/**
 * With 5,000 points held and 20,000 in the pool, the total is 25,000 and the ratio "20.00%". An
 * empty system gives "0.00%", as dividing by a total of 0 would give NaN.
 */
function infoOf(island: Island, { remainingPoint }: PointsLedger) {
  const distributedPoint = held(island)
  const totalPoint = distributedPoint + remainingPoint
  const share = totalPoint ? (distributedPoint / totalPoint) * 100 : 0
  return { totalPoint, remainingPoint, distributedPoint, distributedRatio: `${share.toFixed(2)}%` }
}

/**
 * Both parts are null only where the system was never opened; a closed one keeps its settings and
 * still shows them.
 */
const baseOf = (island: Island, ledger: PointsLedger) => ({
  pointsConfig: ledger.config ?? null,
  pointsInfo: ledger.config ? infoOf(island, ledger) : null,
})

/**
 * Refuses missing, empty, fractional and zero amounts. Negative ones pass, since an adjustment may
 * take points away, so a caller that needs a positive amount has to check for itself.
 */
function amountIn(text: string | undefined): number {
  const amount = Number(text)
  return Number.isSafeInteger(amount) && amount !== 0 ? amount : refuse(STATUS.refused, '请输入正确的数字')
}

const person = (call: Call, island: Island, uid: number) => ({
  uid,
  nickname: facesIn(call.world, island, uid).nickName,
})

/** The settings, for those who may change them. */
function managed(call: Call) {
  const island = islandFor(call, PERMISSION.ADMINISTRATOR)
  const ledger = ledgerOf(call, island)
  // A closed system still has its settings and passes, so it can be configured while closed; only
  // one that was never opened is refused.
  return { island, ledger, config: ledger.config ?? refuse(STATUS.refused, '积分系统未开启') }
}

const isOn = (text: string | undefined) => text === '1' || text === 'true'

/** Takes over the fields that a form carries; the switches among them begin with "enabled". */
function configure(call: Call): { pointsConfig: PointsConfig } {
  const { config } = managed(call)
  // Values are stored as the text that came in, which is why readers of the settings wrap them in
  // Number. Names that the settings don't know are ignored, and islandId is skipped because it
  // only addresses the call.
  for (const [name, text] of Object.entries(call.fields)) {
    if (name.startsWith('enabled')) Object.assign(config.attr, { [name]: isOn(text) })
    else if (name !== 'islandId' && name in config) Object.assign(config, { [name]: text })
  }
  // The fee is turned back into a number here, whether or not this form has sent it.
  config.tfFeePercent = Number(config.tfFeePercent)
  return { pointsConfig: config }
}

function rankingOf(call: Call, island: Island): PointsRankingEntry[] {
  // Sorts a copy, so the members keep their own order. Members with equal points stay in that
  // order and still get different ranks.
  const members = [...island.members.values()].sort((one, other) => other.points - one.points)
  return members.map(({ uid, points: point }, place) => {
    const { nickName, color, avatarUrl } = facesIn(call.world, island, uid)
    return { uid, nickName, nickNameColor: color, avatarUrl, point, pointRank: place + 1 }
  })
}

/**
 * Moving the time on by 8 hours and printing it as UTC gives the clock time of UTC+8 wherever the
 * server runs. A time of 0 becomes "1970-01-01 08:00"; the seconds are cut off.
 */
export const timeText = (time: number) =>
  new Date(time + 8 * 3_600_000).toISOString().slice(0, 16).replace('T', ' ')

/**
 * Compares calendar days in the time zone of the machine, not the last 24 hours.
 */
const isToday = (time: number) => new Date(time).toDateString() === new Date().toDateString()

function signIn(ledger: PointsLedger, config: PointsConfig, member: Member) {
  // Holds the sign-ins of all members today: the same list shows whether this member has signed in
  // and whether anybody was earlier.
  const today = ledger.entries.filter(({ bizType, time }) => bizType === BIZ.sign && isToday(time))
  if (today.some(({ uid }) => uid === member.uid)) return '今天已经签到过了'
  // The first member of the day gets the extra points. With the default settings that is 1 + 2 =
  // 3, and everyone after gets 1.
  const amount = Number(config.siPoint) + (today.length ? 0 : Number(config.siFirstPoint))
  // Checked here so that the bot can answer with a sentence; movePoints would refuse by throwing.
  if (amount > ledger.remainingPoint) return `待发放${config.pointName}不足`
  movePoints(ledger, member, amount, { bizType: BIZ.sign })
  return `签到成功，获得${config.pointName}：${amount}`
}

/** What the points bot answers to a message in its channel. */
export function answerKeyword(world: World, island: Island, channelId: number, uid: number, text: string) {
  const ledger = ledgerOf({ world }, island)
  const { config } = ledger
  const member = island.members.get(uid)
  // The bot keeps silent, with undefined, if the system is closed, the writer isn't a member or
  // the message is in another channel. The channel id is stored as text or empty, hence Number.
  if (!config?.open || !member || Number(config.cmdChannelId) !== channelId) return undefined
  // Spaces around the message are forgiven, but the keyword must match in full.
  const isKeyword = (name: 'siKeyword' | 'queryKeyword') => config[name] === text.trim()
  if (isKeyword('siKeyword') && config.attr.enabledSignIn) return signIn(ledger, config, member)
  if (isKeyword('queryKeyword') && config.attr.enabledQueryPoints)
    return `当前${config.pointName}：${member.points}`
  return undefined
}

export const points: Endpoints = {
  '/kivo/points/base-info': {
    open(call) {
      const island = islandOf(call)
      return baseOf(island, ledgerOf(call, island))
    },
  },
  '/kivo/points/bot/info': ({ world }): PointsBotInfo => ({
    nickName: '积分机器人',
    avatarUrl: `${world.origin}/picture/avatar/${encodeURIComponent('积分机器人')}.svg`,
    bot: 1,
  }),
  '/kivo/points/open'(call) {
    // Can't use managed, which refuses islands that have no settings yet.
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    const ledger = ledgerOf(call, island)
    // Only the first opening fills the pool, with 1,000 points per member, so 40 members give
    // 40,000. Opening again after a close keeps what is there.
    if (!ledger.config) ledger.remainingPoint = island.members.size * 1000
    // Later parts win: earlier settings override the defaults, and open is 1 whatever was stored.
    // The settings must be in place before configure, which then applies the form's fields on top.
    ledger.config = { ...newConfig(island, call.fields.pointName ?? ''), ...ledger.config, open: 1 }
    return configure(call)
  },
  '/kivo/points/close': (call) => void (managed(call).config.open = 0),
  '/kivo/points/config/update/basic-config': configure,
  '/kivo/points/config/update/sign-in': configure,
  '/kivo/points/config/update/invite': configure,
  '/kivo/points/config/update/query': configure,
  '/kivo/points/island/charge': (call) =>
    void (managed(call).ledger.remainingPoint += amountIn(call.fields.point)),
  '/kivo/points/island/burn'(call) {
    const { ledger } = managed(call)
    const amount = amountIn(call.fields.point)
    // Only points in the pool can be burnt; those that members hold are out of reach.
    if (amount > ledger.remainingPoint) refuse(STATUS.refused, `待发放${nameOf(ledger)}不足`)
    ledger.remainingPoint -= amount
  },
  '/kivo/points/island/re-invite-bot': (call) => void (managed(call).config.botInIsland = true),

  '/kivo/points/island/info'(call): IslandPointsOverview {
    const island = islandOf(call)
    const ledger = ledgerOf(call, island)
    const { points: point, level } = memberOf(island, call.user.uid)
    const { avatarUrl, nickName, color, fancyColor } = facesIn(call.world, island, call.user.uid)
    return {
      rankingList: rankingOf(call, island).slice(0, SHORT_RANKING),
      pointName: nameOf(ledger),
      memberInfo: { avatarUrl, nickName, nickNameColor: color, nickNameFancyColor: fancyColor, level, point },
      pointsInfo: infoOf(island, ledger),
      goodsForSellingAmount: shelvesOf(call.world, island).goods.filter(isOnSale).length,
    }
  },
  '/kivo/points/island/ranking'(call) {
    const island = islandOf(call)
    const rankingList = rankingOf(call, island)
    // The caller's own entry comes from the full list, so its rank is right however far down it
    // stands. It is null for someone who isn't a member.
    return {
      rankingList,
      memberRanking: rankingList.find(({ uid }) => uid === call.user.uid) ?? null,
      pointName: nameOf(ledgerOf(call, island)),
    }
  },
  '/kivo/points/account/info'(call) {
    const island = islandOf(call)
    const member = memberOf(island, Number(call.fields.memberUid))
    const { avatarUrl: avatar, nickName: nickname, color } = facesIn(call.world, island, member.uid)
    const admin = may(island, call.user.uid, PERMISSION.MANAGE_POINTS)
    return { avatar, nickname, color, risk: false, balance: member.points, admin }
  },
  '/kivo/points/account/bill/flow'(call) {
    const { type, memberUid, bizType, context, size } = call.fields
    const island = islandOf(call)
    const isOwn = Number(memberUid) === call.user.uid
    if (!isOwn && !may(island, call.user.uid, PERMISSION.MANAGE_POINTS))
      refuse(STATUS.noPermission, '没有权限')
    const rows = ledgerOf(call, island).entries.filter(
      (entry) =>
        (Number(type) !== 2 || entry.uid === Number(memberUid)) &&
        (!bizType || entry.bizType === Number(bizType)),
    )
    const { list, ...page } = pageOf(rows, context, Number(size) || 20)
    return {
      ...page,
      list: list.map(({ uid, time, desc, ...entry }) => {
        const { avatarUrl: avatar, nickName: nickname } = facesIn(call.world, island, uid)
        // Type 2 asks for the bill of a single member, where naming the account in each row would
        // say nothing new.
        const account = Number(type) === 2 ? undefined : { uid, avatar, nickname, risk: false }
        return { ...entry, transTime: timeText(time), desc: JSON.stringify(desc), account }
      }),
    }
  },
  '/kivo/points/account/bill/filter': (): { list: PointsBillFilter[] } => ({
    list: [
      { name: '签到', bizType: BIZ.sign },
      { name: '邀请', bizType: BIZ.invite },
      { name: '转账', bizType: BIZ.transfer },
      { name: '积分调整', bizType: BIZ.change },
      { name: '购买商品', bizType: BIZ.goods },
    ],
  }),

  '/kivo/points/member/change-points'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_POINTS)
    const ledger = ledgerOf(call, island)
    const member = memberOf(island, Number(call.fields.memberUid))
    const manager = person(call, island, call.user.uid)
    // The manager's uid and nickname are written into the entry, so the bill shows who made the
    // adjustment even if the nickname changes later.
    const entry = { bizType: BIZ.change, desc: { changeBalance: { manager } } }
    // The sign decides the direction: a positive amount comes out of the pool, a negative one goes
    // back into it.
    movePoints(ledger, member, amountIn(call.fields.points), entry)
  },
  '/kivo/points/member/transfer-points'(call) {
    const island = islandOf(call)
    const ledger = ledgerOf(call, island)
    const sender = memberOf(island, call.user.uid)
    const receiver = memberOf(island, Number(call.fields.toUid))
    const amount = amountIn(call.fields.points)
    if (amount < 0 || sender === receiver) refuse(STATUS.refused, '请输入正确的数字')
    if (!ledger.config?.open || !ledger.config.attr.enabledTransfer) refuse(STATUS.refused, '本群未开启转账')
    const ratio = Number(ledger.config.tfFeePercent)
    // Rounded down but at least 1 unless the rate is 0. At 10 percent, 55 points cost 5, and 5
    // points cost 1 instead of nothing.
    const fee = ratio ? Math.max(1, Math.floor((amount * ratio) / 100)) : 0
    const [from, to] = [person(call, island, sender.uid), person(call, island, receiver.uid)]
    const charged = { fee, pointsName: nameOf(ledger), ratio }
    const move = (member: Member, change: number, transfer: object) =>
      movePoints(ledger, member, change, { bizType: BIZ.transfer, desc: { transfer } })
    // The sender must go first. If they can't pay, the refusal comes before the receiver has got
    // anything, and their payment makes sure that the pool can cover the receiver's share. For 50
    // points with a fee of 5, the pool takes in 55 and gives out 50, so the fee stays there.
    move(sender, -(amount + fee), { from, to, fee: charged })
    move(receiver, amount, { from, to })
  },
}
