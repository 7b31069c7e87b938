/*
 * Serves the activities of an island from one array per world: listing, creating, editing,
 * enrolling and showing who joined. Lookups by id go through `activityOf`, which passes over
 * deleted entries, and `managed` adds the administrator check that edit, top and delete need. What
 * depends on the clock or on the viewer is worked out by `record` at each read instead of being
 * stored. Enrolling runs `checkOpen` first, then takes the price, grants the role and appends the
 * enrolment. Handlers under `open` also take calls without a user.
 */
import type { Activity, ActivityJoiner, Poster, RegisterInfo } from '../../../app/gadget/activity/api'
import { PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints, type Fields } from '../http'
import { islandFor, islandOf } from '../lookup'
import { KIND, needBells, pot, transfer } from '../ledger'
import { pageOf } from '../paging'
import { may } from '../permissions'
import { facesIn, flag } from '../records'
import type { Account, Island } from '../types'
import { perWorld, type World } from '../world'
import { cardOf } from './friend-cards'

/**
 * Sent to the client as `state` and worked out by `stateOf`; nothing stores it. `comeSoon` is the
 * answer between the enrolment deadline and the start.
 */
const STATE = { registering: 1, inProgress: 2, end: 3, comeSoon: 4 }
/**
 * A value of the list request's `state` field, which filters by the viewer. It is not one of
 * `STATE`, although `inProgress` is 2 as well.
 */
const JOINED = 2
/** The activity is no longer what the user has seen. */
const CHANGED = 1018005
const NO_SOCIAL_CARD = 1017007
const SEEDED_ISLAND = 1001
const HOUR = 3_600_000
/**
 * At most so many avatars go out with an activity; `joinedCount` still counts all enrolments.
 */
const FACES = 5

/**
 * One person's entry. `price` is what was due at that moment, so a later edit of the activity's
 * `entryPrice` doesn't change it.
 */
interface Enrolment {
  id: number
  uid: number
  time: number
  price: number
  registerInfo: RegisterInfo
  customInfo: string
}
/**
 * The omitted fields are derived: `record` makes `top` and `deleted` from the two booleans,
 * `joined` and `joinedCount` from the enrolments, and `state` from the clock.
 */
interface StoredActivity extends Omit<Activity, 'state' | 'joined' | 'joinedCount' | 'top' | 'deleted'> {
  isTop: boolean
  isDeleted: boolean
  /** In their order. */
  enrolments: Enrolment[]
}

/**
 * Builds an activity from defaults that `fields` overrides, since it is spread last. The default
 * runs for three hours and starts in 48; the poster is derived from the topic unless one is given.
 */
const plant = (world: World, island: Island, fields: Partial<StoredActivity>): StoredActivity => ({
  id: world.nextNumber(),
  islandId: island.id,
  uid: island.uid,
  topic: '',
  poster: { resourceUrl: `${world.origin}/picture/photo/${encodeURIComponent(fields.topic ?? '')}.png` },
  description: '',
  startTimeMs: Date.now() + 48 * HOUR,
  endTimeMs: Date.now() + 51 * HOUR,
  ctimeMs: Date.now() - 72 * HOUR,
  entryPrice: 0,
  registerInfoConfig: {},
  customInfoConfig: '[]',
  switchAttr: {},
  isTop: false,
  isDeleted: false,
  enrolments: [],
  ...fields,
})

/**
 * Holds the activities of all islands of a world, newest first, as `create` puts new ones in
 * front. Without the seeded island the list starts empty.
 */
const store = perWorld((world): StoredActivity[] => {
  const island = world.islands.get(SEEDED_ISLAND)
  if (!island) return []
  // The first four members who aren't bots stay out of the seeded enrolments, so they can still
  // enrol themselves.
  const people = [...island.members.keys()].filter((uid) => !world.accounts.get(uid)?.bot).slice(4)
  // Enrols the first `count` people an hour apart, earliest first, as real entries would lie: of
  // six, place 0 enrolled six hours ago and place 5 one hour ago. `answers` overrides the empty
  // defaults; with too few people the list is shorter.
  const enrolmentsOf = (count: number, answers: (place: number) => Partial<Enrolment> = () => ({})) =>
    people.slice(0, count).map((uid, place) => ({
      id: world.nextNumber(),
      uid,
      time: Date.now() - (count - place) * HOUR,
      price: 0,
      registerInfo: {},
      customInfo: '[]',
      ...answers(place),
    }))
  // Shared by the question and the seeded answers, so that both carry the same id.
  const food = { id: 'food', question: '忌口' }
  return [
    plant(world, island, {
      topic: '上海线下聚会：打牌、吃饭、认脸',
      description:
        '<h2>流程</h2><p>下午两点<b>人民广场</b>集合，先去桌游店，晚上吃火锅。</p><ul><li>费用包含场地和饮料</li><li>火锅AA</li></ul>',
      entryPrice: 2500,
      isTop: true,
      registerInfoConfig: { mobile: 1, gender: 1, residence: 1 },
      customInfoConfig: JSON.stringify([food]),
      maxJoinerAmount: 20,
      registerEndTimeMs: Date.now() + 24 * HOUR,
      switchAttr: { enableMaxJoinerAmount: true, enableRegisterEndTime: true },
      enrolments: enrolmentsOf(6, (place) => ({
        price: 2500,
        registerInfo: {
          mobile: `1380000${String(1234 + place * 711).padStart(4, '0')}`,
          gender: place % 2,
          residenceProvince: place % 3 ? '上海' : '浙江',
          residenceCity: place % 3 ? '上海' : '杭州',
        },
        customInfo: JSON.stringify([{ ...food, answer: place % 2 ? '没有' : '不吃香菜，海鲜过敏' }]),
      })),
    }),
    plant(world, island, {
      topic: '周六夜间固定团，缺两个治疗',
      description: '<p>八点开打，十一点准时散。</p>',
      startTimeMs: Date.now() - HOUR,
      endTimeMs: Date.now() + 2 * HOUR,
      enrolments: enrolmentsOf(8),
    }),
    plant(world, island, {
      topic: '战队内战友谊赛',
      description: '<p>随机分队，输的请奶茶。</p>',
      registerEndTimeMs: Date.now() - HOUR,
      switchAttr: { enableRegisterEndTime: true },
      enrolments: enrolmentsOf(4),
    }),
    plant(world, island, {
      topic: '新人见面会，顺便把上个赛季没有讲完的攻略讲完，欢迎带问题来',
      startTimeMs: Date.now() - 99 * HOUR,
      endTimeMs: Date.now() - 96 * HOUR,
      enrolments: enrolmentsOf(7),
    }),
  ]
})

/**
 * The order of the tests matters: a finished activity has also started, so the end is tested
 * first. The deadline counts only while its switch is on. The seeded match that starts in 48 hours
 * and closed enrolment an hour ago gives `comeSoon`.
 */
function stateOf({ startTimeMs, endTimeMs, registerEndTimeMs = 0, switchAttr }: StoredActivity): number {
  const now = Date.now()
  if (now >= endTimeMs) return STATE.end
  if (now >= startTimeMs) return STATE.inProgress
  return switchAttr.enableRegisterEndTime && now >= registerEndTimeMs ? STATE.comeSoon : STATE.registering
}

/**
 * The part of a call that `record` needs; the user may be missing, for visitors who aren't signed
 * in.
 */
type Reader = Pick<Call<Account | undefined>, 'world' | 'user'>

/**
 * Turns a stored activity into what the client gets. Without a user the comparison is with
 * undefined, which matches no enrolment, so `joined` is flagged as false.
 */
function record({ world, user }: Reader, island: Island, activity: StoredActivity): Activity {
  // Taking `enrolments` out here keeps the joiners' answers, such as phone numbers, out of the
  // lists that everybody can read.
  const { isTop, isDeleted, enrolments, ...fields } = activity
  return {
    ...fields,
    state: stateOf(activity),
    top: flag(isTop),
    deleted: flag(isDeleted),
    joined: flag(enrolments.some(({ uid }) => uid === user?.uid)),
    joinedCount: enrolments.length,
    joinerAvatarUrlList: enrolments.slice(0, FACES).map(({ uid }) => facesIn(world, island, uid).avatarUrl),
  }
}

/**
 * Finds the activity named by the request. A deleted one is refused just like an unknown id, and a
 * missing id becomes NaN, which equals no id. `refuse` doesn't return, so `activity` is present
 * below.
 */
function activityOf({ fields, world }: Pick<Call, 'fields' | 'world'>) {
  const activity = store(world).find(({ id, isDeleted }) => id === Number(fields.activityId) && !isDeleted)
  if (!activity) refuse(STATUS.refused, '活动不存在')
  return { activity, island: world.islands.get(activity.islandId)! }
}
/**
 * The right is checked on the activity's own island, not on one that the request names. Having
 * created the activity isn't enough here.
 */
function managed(call: Call) {
  const found = activityOf(call)
  return may(found.island, call.user.uid, PERMISSION.ADMINISTRATOR)
    ? found.activity
    : refuse(STATUS.noPermission, '没有权限')
}

/** What the form sends, as it is kept. */
function fieldsIn(fields: Fields) {
  const startTimeMs = Number(fields.startTime)
  const endTimeMs = Number(fields.endTime)
  const entryPrice = Number(fields.entryPrice)
  if (!fields.topic || !fields.description || !fields.poster) refuse(STATUS.refused, '请填写完整')
  // The comparisons are negated on purpose: a missing time is NaN, for which every comparison is
  // false, so it is refused as well. An end equal to the start passes.
  if (!(startTimeMs > 0) || !(endTimeMs >= startTimeMs)) refuse(STATUS.refused, '活动时间有误')
  // Zero is a free activity. A missing price is NaN, which is no integer, and is refused.
  if (!Number.isInteger(entryPrice) || entryPrice < 0) refuse(STATUS.refused, '报名价格有误')
  // Every key is present even if the form left it out, so an edit through `Object.assign` also
  // resets what was cleared: limits fall back to 0 and switches to false.
  return {
    topic: fields.topic,
    poster: JSON.parse(fields.poster) as Poster,
    description: fields.description,
    startTimeMs,
    endTimeMs,
    entryPrice,
    registerInfoConfig: JSON.parse(fields.registerInfoConfig || '{}') as Activity['registerInfoConfig'],
    customInfoConfig: fields.customInfoConfig || '[]',
    roleId: fields.roleId,
    maxJoinerAmount: Number(fields.maxJoinerAmount) || 0,
    registerEndTimeMs: Number(fields.registerEndTime) || 0,
    switchAttr: {
      enableMaxJoinerAmount: fields.enableMaxJoinerAmount === 'true',
      enableRegisterEndTime: fields.enableRegisterEndTime === 'true',
    },
  }
}

/** Refuses whoever can't enrol, and those who would pay what they have not seen. */
function checkOpen({ fields, user }: Call, island: Island, activity: StoredActivity) {
  // The two optional numbers default to 0, so a limit that is switched on without a value lets
  // nobody in.
  const { enrolments, maxJoinerAmount = 0, switchAttr, registerEndTimeMs = 0, startTimeMs } = activity
  if (!island.members.has(user.uid)) refuse(STATUS.noPermission, '请先加群')
  if (enrolments.some(({ uid }) => uid === user.uid)) refuse(STATUS.refused, '你已经报名了')
  // Enrolment stays open until the start, or until the deadline when that switch is on.
  if (Date.now() > (switchAttr.enableRegisterEndTime ? registerEndTimeMs : startTimeMs))
    refuse(STATUS.refused, '报名已截止')
  // With a limit of 20, the twentieth person still gets in, as there are 19 enrolments then; the
  // next is refused.
  if (switchAttr.enableMaxJoinerAmount && enrolments.length >= maxJoinerAmount)
    refuse(STATUS.refused, '报名人数已满')
  // The client sends the price it has shown. If an edit raised 2500 to 3000 meanwhile, a request
  // with 2500 ends here, before anything is paid.
  if (Number(fields.entryPrice) !== activity.entryPrice) refuse(CHANGED, '活动信息已变更，请重新确认')
}

export const activities: Endpoints = {
  '/island/activity/list': {
    open(call) {
      const island = islandOf(call)
      // `state` filters only when it is `JOINED`; other values leave the list whole. A visitor
      // without an account gets no rows for `JOINED`.
      const isMeant = ({ islandId, isDeleted, enrolments }: StoredActivity) =>
        islandId === island.id &&
        !isDeleted &&
        (Number(call.fields.state) !== JOINED || enrolments.some(({ uid }) => uid === call.user?.uid))
      // `filter` makes a new array, so sorting leaves the store in its order. The sort is stable:
      // topped activities move to the front, and within both groups the newest stay first.
      const rows = store(call.world)
        .filter(isMeant)
        .sort((one, other) => Number(other.isTop) - Number(one.isTop))
      const { list, ...rest } = pageOf(rows, call.fields.context, Number(call.fields.size) || 10)
      return { ...rest, list: list.map((activity) => record(call, island, activity)) }
    },
  },
  '/island/activity/info': {
    open(call) {
      // The cast only satisfies the type: `activityOf` reads `fields` and `world`, not the user,
      // who may be missing here.
      const { activity, island } = activityOf(call as Call)
      return { activity: record(call, island, activity) }
    },
  },
  '/island/activity/create'(call) {
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    // The creator and the present time replace the defaults of `plant`, which are the island's
    // owner and a time three days ago. `fieldsIn` refuses a bad form before the store changes.
    const activity = plant(call.world, island, {
      ...fieldsIn(call.fields),
      uid: call.user.uid,
      ctimeMs: Date.now(),
    })
    store(call.world).unshift(activity)
    return { activity: record(call, island, activity) }
  },
  '/island/activity/edit': (call) => void Object.assign(managed(call), fieldsIn(call.fields)),
  '/island/activity/top': (call) => void (managed(call).isTop = true),
  '/island/activity/top/cancel': (call) => void (managed(call).isTop = false),
  '/island/activity/delete': (call) => void (managed(call).isDeleted = true),
  '/island/activity/entry'(call) {
    const { fields, user, world } = call
    const { activity, island } = activityOf(call)
    // Has to come before the payment and the role, so that a refused person neither pays nor gains
    // anything.
    checkOpen(call, island, activity)
    const { entryPrice: price, topic, roleId } = activity
    needBells(call, price)
    // A free activity books no transfer. Otherwise the price goes from the user's pot to the
    // island's.
    if (price) {
      const bill = { tradeType: KIND.mall, amount: price, title: '活动报名', desc: topic }
      transfer(world, pot.bells(user.uid), pot.island(island.id), bill)
    }
    // Present, because `checkOpen` has refused anyone who isn't a member.
    const member = island.members.get(user.uid)!
    // Enrolling can grant a role of the island; the test keeps it from being listed twice for
    // somebody who has it already.
    if (roleId && !member.roleIds.includes(Number(roleId))) member.roleIds.push(Number(roleId))
    // Appending keeps the enrolments in order of entry, on which the avatars and the pages of
    // joiners rely.
    activity.enrolments.push({
      id: world.nextNumber(),
      uid: user.uid,
      time: Date.now(),
      price,
      registerInfo: JSON.parse(fields.registerInfo || '{}') as RegisterInfo,
      customInfo: fields.customInfo || '[]',
    })
  },
  '/island/activity/joiners'(call) {
    const { fields, user, world } = call
    const { activity, island } = activityOf(call)
    const isAdmin = may(island, user.uid, PERMISSION.ADMINISTRATOR)
    // The creator may see who joined even without being an administrator, but then gets the short
    // form below.
    if (!isAdmin && activity.uid !== user.uid) refuse(STATUS.noPermission, '没有权限')
    const { list, ...rest } = pageOf(activity.enrolments, fields.context, Number(fields.size) || 20)
    const joiners = list.map(({ id, uid, time, price, registerInfo, customInfo }): ActivityJoiner => {
      const { avatarUrl, nickName } = facesIn(world, island, uid)
      const card = cardOf(world, island, uid)
      // Only a card that has passed is linked; for the others the field stays undefined.
      const socialCardId = card?.state === 'passed' ? card.id : undefined
      const joiner = { id, uid, userInfo: { avatarUrl, nickName }, socialCardId, ctimeMs: time }
      // Names, numbers and addresses are for administrators alone.
      return isAdmin ? { ...joiner, entryPrice: price, registerInfo, customInfo } : joiner
    })
    return { ...rest, list: joiners }
  },
  '/island/activity/reward/spreadsheet': (call) => ({
    rewardAmount: activityOf(call).activity.entryPrice * 5,
  }),
  '/kivo/social-card/cards/view-myself'(call) {
    // Any card of the user's own will do here, whatever its state, unlike in the list of joiners.
    const card = cardOf(call.world, islandOf(call), call.user.uid)
    return card ? { card: { id: card.id } } : refuse(NO_SOCIAL_CARD, '还没有交友卡')
  },
}
