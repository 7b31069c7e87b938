import { CHANNEL, PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { islandFor, islandOf, memberOf } from '../lookup'
import { pageOf } from '../paging'
import { may } from '../permissions'
import { facesIn } from '../records'
import type { Island, Member } from '../types'
import { perWorld, type World } from '../world'
import { isOnSale, shelvesOf } from './mall-shelves'

const OPEN_ISLAND = 1001
export const BIZ = { sign: 60, invite: 61, transfer: 62, change: 63, lottery: 66, goods: 80 }
const RECEIVED = 1
const GIVEN = 2
const SHORT_RANKING = 3

interface Entry {
  uid: number
  bizType: number
  direction: number
  amount: number
  desc: object
  time: number
}

type Switches = Record<string, boolean | number>
type PointsConfig = Record<string, unknown> & {
  open: number
  pointName: string
  tfFeePercent: number
  attr: Switches
}

/** An island's currency. What its members hold stands in their records, the rest waits in the pool. */
interface PointsLedger {
  /** Missing where the system was never opened. */
  config?: PointsConfig
  remainingPoint: number
  /** Newest first. */
  entries: Entry[]
}

const newConfig = (island: Island, pointName: string) => ({
  islandId: island.id,
  pointName,
  open: 1,
  botInIsland: true,
  cmdChannelId: island.channels.find(({ type }) => type === CHANNEL.text)?.id ?? '',
  tfFeePercent: 10,
  siKeyword: '签到',
  siPoint: 1,
  siFirstPoint: 2,
  siKeepDays: 7,
  siKeepPoint: 10,
  ivPoint: 5,
  ivMultiUsers: 10,
  ivMultiPoint: 20,
  queryKeyword: '查询',
  attr: {
    enabledSignIn: true,
    enabledSignInKeep: true,
    enabledInvite: true,
    enabledInviteMulti: false,
    enabledQueryPoints: true,
    enabledTransfer: 1,
    enabledPublicView: 1,
  },
})

const DAY = 86_400_000
const ledgers = perWorld((world) => {
  const island = world.islands.get(OPEN_ISLAND)
  const entries = [...(island?.members.keys() ?? [])].flatMap((uid, place): Entry[] =>
    Array.from({ length: 3 }, (_, day) => ({
      uid,
      bizType: BIZ.sign,
      direction: RECEIVED,
      amount: 1 + (place % 3),
      desc: {},
      time: Date.now() - (day + 1) * DAY - place * 60_000,
    })),
  )
  entries.sort((one, other) => other.time - one.time)
  const seeded: PointsLedger = {
    config: island && newConfig(island, '云币'),
    remainingPoint: 20_000,
    entries,
  }
  return new Map([[OPEN_ISLAND, seeded]])
})

export function ledgerOf({ world }: Pick<Call, 'world'>, { id }: Island): PointsLedger {
  const ledger = ledgers(world).get(id) ?? { remainingPoint: 0, entries: [] }
  ledgers(world).set(id, ledger)
  return ledger
}

const held = (island: Island) => [...island.members.values()].reduce((sum, member) => sum + member.points, 0)

function infoOf(island: Island, { remainingPoint }: PointsLedger) {
  const distributedPoint = held(island)
  const totalPoint = distributedPoint + remainingPoint
  const share = totalPoint ? (distributedPoint / totalPoint) * 100 : 0
  return { totalPoint, remainingPoint, distributedPoint, distributedRatio: `${share.toFixed(2)}%` }
}

const baseOf = (island: Island, ledger: PointsLedger) => ({
  pointsConfig: ledger.config ?? null,
  pointsInfo: ledger.config ? infoOf(island, ledger) : null,
})

function amountIn(text: string | undefined): number {
  const amount = Number(text)
  return Number.isSafeInteger(amount) && amount !== 0 ? amount : refuse(STATUS.refused, '请输入正确的数字')
}

export const nameOf = ({ config }: PointsLedger) => config?.pointName ?? '积分'

/** Takes points from a member; nobody owes any. */
export function take(member: Member, amount: number, pointName: string) {
  if (member.points < amount) refuse(STATUS.refused, `${pointName}不足`)
  member.points -= amount
}

export function note(ledger: PointsLedger, uid: number, bizType: number, change: number, desc: object) {
  const direction = change > 0 ? RECEIVED : GIVEN
  ledger.entries.unshift({ uid, bizType, direction, amount: Math.abs(change), desc, time: Date.now() })
}

const person = (call: Call, island: Island, uid: number) => ({
  uid,
  nickname: facesIn(call.world, island, uid).nickName,
})

/** The settings, for those who may change them. */
function managed(call: Call) {
  const island = islandFor(call, PERMISSION.ADMINISTRATOR)
  const ledger = ledgerOf(call, island)
  return { island, ledger, config: ledger.config ?? refuse(STATUS.refused, '积分系统未开启') }
}

const isOn = (text: string | undefined) => text === '1' || text === 'true'

/** Takes over the fields that a form carries; the switches among them begin with "enabled". */
function configure(call: Call) {
  const { config } = managed(call)
  for (const [name, text] of Object.entries(call.fields)) {
    if (name.startsWith('enabled')) config.attr[name] = isOn(text)
    else if (name !== 'islandId' && name in config) config[name] = text
  }
  config.tfFeePercent = Number(config.tfFeePercent)
  return { pointsConfig: config }
}

function rankingOf(call: Call, island: Island) {
  const members = [...island.members.values()].sort((one, other) => other.points - one.points)
  return members.map(({ uid, points: point }, place) => {
    const { nickName, color, avatarUrl } = facesIn(call.world, island, uid)
    return { uid, nickName, nickNameColor: color, avatarUrl, point, pointRank: place + 1 }
  })
}

export const timeText = (time: number) =>
  new Date(time + 8 * 3_600_000).toISOString().slice(0, 16).replace('T', ' ')

const isToday = (time: number) => new Date(time).toDateString() === new Date().toDateString()

function signIn(ledger: PointsLedger, config: PointsConfig, member: Member) {
  const today = ledger.entries.filter(({ bizType, time }) => bizType === BIZ.sign && isToday(time))
  if (today.some(({ uid }) => uid === member.uid)) return '今天已经签到过了'
  const amount = Number(config.siPoint) + (today.length ? 0 : Number(config.siFirstPoint))
  if (amount > ledger.remainingPoint) return `待发放${config.pointName}不足`
  ledger.remainingPoint -= amount
  member.points += amount
  note(ledger, member.uid, BIZ.sign, amount, {})
  return `签到成功，获得${config.pointName}：${amount}`
}

/** What the points bot answers to a message in its channel. */
export function answerKeyword(world: World, island: Island, channelId: number, uid: number, text: string) {
  const ledger = ledgerOf({ world }, island)
  const { config } = ledger
  const member = island.members.get(uid)
  if (!config?.open || !member || Number(config.cmdChannelId) !== channelId) return undefined
  const isKeyword = (name: string) => config[name] === text.trim()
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
  '/kivo/points/bot/info': ({ world }) => ({
    nickName: '积分机器人',
    avatarUrl: `${world.origin}/picture/avatar/${encodeURIComponent('积分机器人')}.svg`,
    bot: 1,
  }),
  '/kivo/points/open'(call) {
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    const ledger = ledgerOf(call, island)
    if (!ledger.config) ledger.remainingPoint = island.members.size * 1000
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
    if (amount > ledger.remainingPoint) refuse(STATUS.refused, `待发放${nameOf(ledger)}不足`)
    ledger.remainingPoint -= amount
  },
  '/kivo/points/island/re-invite-bot': (call) => void (managed(call).config.botInIsland = true),

  '/kivo/points/island/info'(call) {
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
        const account = Number(type) === 2 ? undefined : { uid, avatar, nickname, risk: false }
        return { ...entry, transTime: timeText(time), desc: JSON.stringify(desc), account }
      }),
    }
  },
  '/kivo/points/account/bill/filter': () => ({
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
    const amount = amountIn(call.fields.points)
    if (amount > ledger.remainingPoint) refuse(STATUS.refused, `待发放${nameOf(ledger)}不足`)
    take(member, -amount, nameOf(ledger))
    ledger.remainingPoint -= amount
    const manager = person(call, island, call.user.uid)
    note(ledger, member.uid, BIZ.change, amount, { changeBalance: { manager } })
  },
  '/kivo/points/member/transfer-points'(call) {
    const island = islandOf(call)
    const ledger = ledgerOf(call, island)
    const sender = memberOf(island, call.user.uid)
    const receiver = memberOf(island, Number(call.fields.toUid))
    const amount = amountIn(call.fields.points)
    if (amount < 0 || sender === receiver) refuse(STATUS.refused, '请输入正确的数字')
    if (!ledger.config?.open || !ledger.config.attr.enabledTransfer) refuse(STATUS.refused, '本群未开启转账')
    const ratio = ledger.config.tfFeePercent
    const fee = ratio ? Math.max(1, Math.floor((amount * ratio) / 100)) : 0
    take(sender, amount + fee, nameOf(ledger))
    receiver.points += amount
    ledger.remainingPoint += fee
    const [from, to] = [person(call, island, sender.uid), person(call, island, receiver.uid)]
    const charged = { fee, pointsName: nameOf(ledger), ratio }
    note(ledger, sender.uid, BIZ.transfer, -(amount + fee), { transfer: { from, to, fee: charged } })
    note(ledger, receiver.uid, BIZ.transfer, amount, { transfer: { from, to } })
  },
}
