/*
 * Runs an island's friend cards: its configuration, the members' cards, their audit and the income
 * from them. State is kept per world and island; one island starts with planted cards and bills,
 * others start empty. A submitted card waits, a manager fetches it with audit/next and judges it
 * with audit/act, and only passed cards appear in the managers' list. Each new submission raises
 * ver and sends the card back to waiting. Configuration and bills need the administrator right,
 * cards the right to manage them. cardOf hands out the stored card whatever its state.
 */
import type { SocialCard } from '../../../app/core/types'
import type {
  FirstSubmitTemplate,
  MemberSocialCard,
  SocialAccountBill,
  SocialCardAudit,
  SocialCardStatistic,
} from '../../../app/gadget/friend_card/api'
import { CARD_RULES } from '../../../app/gadget/friend_card/card-rules'
import { ITEM, PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints, type Fields } from '../http'
import { islandFor, islandOf, memberOf } from '../lookup'
import { pageOf } from '../paging'
import { may } from '../permissions'
import { facesIn } from '../records'
import type { Island } from '../types'
import { perWorld, type World } from '../world'

const { ADMINISTRATOR, MANAGE_SOCIAL_CARD } = PERMISSION
const OPEN_ISLAND = 1001
const DAY = 86_400_000

/**
 * Leaves out the fields that the server fills in itself when it builds a record, so answers hold
 * only what was written about the member.
 */
type Answers = Omit<
  SocialCardAudit,
  'id' | 'cardId' | 'ver' | 'uid' | 'islandId' | 'nickName' | 'hidden' | 'freeRemainingSeconds'
>

interface StoredCard {
  id: number
  uid: number
  /** Every change by the member counts it up. */
  ver: number
  /**
   * Only submit sets a card to waiting, and only audit/act moves it on from there.
   */
  state: 'waiting' | 'passed' | 'rejected'
  /**
   * Written with each verdict; a new submission starts without one.
   */
  reason?: string
  hidden: 0 | 1
  /**
   * A time in milliseconds; 0 means no free period, and one in the past counts the same.
   */
  freeUntil: number
  /**
   * When the card was last submitted, in milliseconds. A verdict does not change it.
   */
  time: number
  answers: Answers
}

interface IslandCards {
  /** Missing where the system was never opened. */
  config?: SocialCard
  /**
   * Which fields a first submission asks for, kept apart from config so that each can be edited
   * alone.
   */
  template: FirstSubmitTemplate
  /** Oldest first. */
  cards: StoredCard[]
  /** Newest first. */
  bills: SocialAccountBill[]
}

/**
 * These three lists decide how a field's text is read: as it is, as a number, or as a switch. pick
 * ignores a field whose name it is not given.
 */
const PLAIN = ['proprietaryInformationTitle', 'proprietaryInformationDescription']
const NUMBERS = [...CARD_RULES, 'proprietaryInformation', 'exchangeWechatBell', 'squarePairIntention']
const SWITCHES = ['enabledGuide', 'enabledGuideToUploadFigureAlbum', 'enabledLimitedChat']

/**
 * Takes only the fields that the call really sent, so spreading the result over stored values
 * leaves the others untouched. An empty text counts as sent: read as a number it becomes 0.
 */
const pick = <T>(fields: Fields, names: readonly string[], read: (text: string) => T) =>
  Object.fromEntries(
    names.flatMap((name) => (fields[name] === undefined ? [] : [[name, read(fields[name])]])),
  )
/**
 * Anything but these two spellings, such as "TRUE" or "yes", is off.
 */
const isOn = (text: string) => text === 'true' || text === '1'
/** The parts of a configuration that a call names. */
const configIn = (fields: Fields): Partial<SocialCard> => ({
  ...pick(fields, NUMBERS, Number),
  ...pick(fields, PLAIN, String),
  ...pick(fields, ['customIntroJson'], JSON.parse),
})

const CITIES = ['杭州', '成都', '上海', '广州', '武汉', '南京']
const AIMS = ['找玩伴', '约个会', '认真谈恋爱', '寻找灵魂伴侣', '真诚找结婚对象']
const SCHOOLS = ['海城大学', '江南美术学院', '西川理工', '']
const DEGREES = ['本科', '硕士', '大专', '博士']
const JOBS = ['插画师', '护士', '后端工程师', '中学老师', '咖啡师']
const INCOMES = ['10-20万', '暂不透露', '20-30万', '5-10万']
const TAGS = ['夜猫子,会做饭', '社恐,养猫,爱拍照', '早睡早起', '话多,爱笑,路痴']
const EXTRA_TAGS = ['本人靠谱', '回复很快', '老团员', '线下见过']
/**
 * Wraps round the list: with six cities, place 7 gives the second. The list must not be empty.
 */
const at = <T>(list: T[], place: number) => list[place % list.length]!

/**
 * Makes up a card from the member's place alone, so the same name and place give the same answers.
 */
function answersOf(world: World, name: string, place: number): Answers {
  // The remainder by four, plus one at each fifth place: place 3 has three pictures, place 4 none
  // and place 5 two. The first becomes the figure album and the rest the life album.
  const pictures = Array.from({ length: (place % 4) + (place % 5 ? 0 : 1) }, (_, index) => ({
    resourceUrl: `${world.origin}/picture/photo/${encodeURIComponent(`${name}${index}`)}.png`,
  }))
  return {
    gender: place % 2,
    age: 20 + ((place * 7) % 17),
    birthMonth: (place % 12) + 1,
    birthDay: ((place * 5) % 28) + 1,
    residenceCity: at(CITIES, place),
    hometownCity: at(CITIES, place + 2),
    socialAim: at(AIMS, place),
    height: 158 + ((place * 5) % 28),
    education: at(DEGREES, place),
    graduateInstitution: at(SCHOOLS, place),
    jobPosition: at(JOBS, place),
    company: place % 3 ? '' : '云隙工作室',
    income: at(INCOMES, place),
    wechat: `kivo_${1000 + place * 37}`,
    tags: at(TAGS, place),
    selfDescription: '慢热，熟了以后话很多。周末不是在团本里，就是在去买菜的路上。',
    hobby: '《云隙之城》、羽毛球、给猫拍证件照',
    familyBackground: place % 2 ? '父母都是老师，已经退休' : '',
    idealPartner: '能一起打游戏，也能一起安静待着',
    customIntroJson: [{ question: '主玩什么职业？', answer: place % 2 ? '祭司，奶量管够' : '' }],
    figureAlbum: pictures.slice(0, 1),
    lifeAlbum: pictures.slice(1),
    proprietaryInformationContent: place % 2 ? '学位证和工牌都在图里。' : '',
    proprietaryInformationImages: place % 2 ? pictures.slice(0, 1) : [],
    realManIdentity: place % 2,
    userIdentity: place % 3 ? 1 : 0,
  }
}

/**
 * Each card rule starts at 1. customIntroJson holds the island's own questions, which the template
 * planted below shares.
 */
const newConfig = (island: Island): SocialCard => ({
  open: 1,
  islandId: island.id,
  ...Object.fromEntries(CARD_RULES.map((key) => [key, 1])),
  customIntroJson: [
    { id: 'class', question: '主玩什么职业？', description: '弓手，偶尔祭司', required: true },
  ],
  proprietaryInformation: 1,
  proprietaryInformationTitle: '认证信息',
  proprietaryInformationDescription: '上传学位证、车产证等资料，该内容仅对群主管理员可见',
  exchangeWechatBell: 59_000,
  popularizeAttr: { enabledGuide: true, enabledGuideToUploadFigureAlbum: true, enabledLimitedChat: false },
})

function plant(world: World, island: Island): IslandCards {
  // The owner and bots get no card. Places are counted after this filter, so they differ from
  // positions in the member list.
  const people = [...island.members.keys()].filter(
    (uid) => uid !== island.uid && !world.accounts.get(uid)?.bot,
  )
  // Places set the mix of cards: 3, 9, 15 and so on wait for judgement, 2, 9, 16 and so on are
  // hidden, and place 1 is free for three days. Times rise by 0.4 days per place, which puts the
  // oldest first: of ten people, the first submitted four days ago and the last 0.4 days ago.
  // Bills run the other way, from now back in steps of 0.7 days.
  const config = newConfig(island)
  return {
    config,
    template: {
      ...Object.fromEntries(CARD_RULES.map((key, place) => [key, Number(place < 4)])),
      customIntroJson: config.customIntroJson,
    },
    cards: people.map((uid, place) => ({
      id: world.nextNumber(),
      uid,
      ver: 1,
      state: place % 6 === 3 ? 'waiting' : 'passed',
      hidden: place % 7 === 2 ? 1 : 0,
      freeUntil: place === 1 ? Date.now() + 3 * DAY : 0,
      time: Date.now() - (people.length - place) * 0.4 * DAY,
      answers: {
        ...answersOf(world, world.accounts.get(uid)?.nickName ?? '', place),
        matchmakerTag: place % 3 ? '' : EXTRA_TAGS.slice(0, 2).join(),
        matchmakerComment: place % 3 ? '' : '说话算话的人，团里都夸。',
      },
    })),
    // 590 bells less a tenth each; every seventh was sold at an odd price.
    bills: Array.from({ length: 45 }, (_, ago) => ({
      transTime: new Date(Date.now() - ago * 0.7 * DAY).toISOString().slice(0, 16).replace('T', ' '),
      amount: ago % 7 === 3 ? 110_745 : 531_000,
      uid: at(people, ago),
      islandId: island.id,
    })),
  }
}

const kept = perWorld((world) => {
  // A world without this island simply starts with no planted system.
  const island = world.islands.get(OPEN_ISLAND)
  return new Map<number, IslandCards>(island ? [[island.id, plant(world, island)]] : [])
})
/**
 * An island seen for the first time gets an empty system. It is stored at once, because callers
 * change the returned object and those changes must still be there on the next call.
 */
function cardsIn(world: World, { id }: Pick<Island, 'id'>): IslandCards {
  const known = kept(world).get(id) ?? { template: {}, cards: [], bills: [] }
  kept(world).set(id, known)
  return known
}

/** The system of an island in which the user holds a right. */
/** Somebody's card; others see it once it has passed. */
export const cardOf = (world: World, island: Island, uid: number) =>
  cardsIn(world, island).cards.find((card) => card.uid === uid)

/**
 * Passes the call through islandFor with the right before touching the cards, so handlers start
 * with this line.
 */
function systemFor(call: Call, right: number) {
  const island = islandFor(call, right)
  return { island, system: cardsIn(call.world, island) }
}
/** A card that the user may manage. */
function cardFor(call: Call) {
  // Calls about one card name only its id, so every island's cards are searched.
  for (const [islandId, system] of kept(call.world)) {
    const card = system.cards.find(({ id }) => id === Number(call.fields.cardId))
    if (!card) continue
    // The island is known only now, so it is put into a copy of the call for the rights check. The
    // result is not needed; the check must come before the card is handed out.
    islandFor({ ...call, params: { islandId: String(islandId) } }, MANAGE_SOCIAL_CARD)
    return card
  }
  return refuse(STATUS.refused, '交友卡不存在')
}

/**
 * Rounds up, so a period with 200 ms left still shows one second, and never goes below 0.
 */
const secondsLeft = ({ freeUntil }: StoredCard) => Math.max(0, Math.ceil((freeUntil - Date.now()) / 1000))
/**
 * The shared base of the member and audit records. Submitted answers are spread first and the
 * server's own fields follow, so a key such as id or hidden inside the answers cannot replace the
 * real one.
 */
function cardRecord(world: World, island: Island, card: StoredCard) {
  const { tags, ...answers } = card.answers
  const { id, uid, hidden } = card
  const face = facesIn(world, island, uid)
  return {
    ...answers,
    ...face,
    islandId: island.id,
    hidden,
    freeRemainingSeconds: secondsLeft(card),
    id,
    tags,
  }
}
/**
 * The list calls the field tag where the audit calls it tags; otherwise both carry the same
 * answers.
 */
const memberRecord = (world: World, island: Island, card: StoredCard): MemberSocialCard => {
  const { tags, ...record } = cardRecord(world, island, card)
  return { ...record, tag: tags }
}
/**
 * ver goes out with the card because audit/act must send it back.
 */
const auditRecord = (world: World, island: Island, card: StoredCard): SocialCardAudit => ({
  ...cardRecord(world, island, card),
  cardId: card.id,
  ver: card.ver,
})

/**
 * Keeps the stored order, so the card waiting longest comes first.
 */
const waitingIn = ({ cards }: IslandCards) => cards.filter(({ state }) => state === 'waiting')

/** Whether a card is among those that the filters of a call leave. */
function isMeant(fields: Fields) {
  // An empty or absent filter lets everything through. Values are compared as text, so gender 0
  // matches "0" in "0,1".
  const among = (name: string, value: unknown) => {
    const chosen = (fields[name] ?? '').split(',').filter(Boolean)
    return !chosen.length || chosen.includes(String(value))
  }
  // Both ends are inclusive: 20 and 25 keep ages 20 to 25. An end below 0 means no upper limit,
  // and a card without an age counts as 0.
  const youngest = Number(fields.ageRangeStart ?? 0)
  const oldest = Number(fields.ageRangeEnd ?? -1)
  // All filters must hold together, but within the matchmaker's tags one match is enough: a card
  // tagged 本人靠谱,回复很快 passes a filter for 回复很快,老团员.
  return ({ hidden, answers }: StoredCard) => {
    const { age = 0, matchmakerTag = '' } = answers
    return (
      among('hiddenArrStr', hidden) &&
      among('genderArrStr', answers.gender) &&
      among('socialAimArrStr', answers.socialAim) &&
      among('educationArrStr', answers.education) &&
      among('incomeArrStr', answers.income) &&
      (!fields.matchmakerTagArrStr ||
        matchmakerTag.split(',').some((tag) => among('matchmakerTagArrStr', tag))) &&
      age >= youngest &&
      (oldest < 0 || age <= oldest)
    )
  }
}

/**
 * Opens or closes the system and announces the new configuration on the island. Closing keeps the
 * earlier settings, so opening again finds them.
 */
function setOpen(call: Call, open: 0 | 1, change: Partial<SocialCard> = {}) {
  const { island, system } = systemFor(call, ADMINISTRATOR)
  // islandId and open come last so that neither the old configuration nor the change can override
  // them.
  system.config = { ...system.config, ...change, islandId: island.id, open }
  const item = open ? ITEM.openSocialCard : ITEM.closeSocialCard
  call.publish.island(island, item, { config: system.config })
}

/**
 * An empty list sums to 0, which is what users without the administrator right are shown.
 */
const sum = (bills: SocialAccountBill[]) => bills.reduce((all, { amount }) => all + amount, 0)

export const friendCards: Endpoints = {
  '/kivo/social-card/base-info': {
    open: (call) => ({ config: cardsIn(call.world, islandOf(call)).config ?? null }),
  },
  '/kivo/social-card/config/open': (call) =>
    setOpen(call, 1, { ...configIn(call.fields), popularizeAttr: pick(call.fields, SWITCHES, isOn) }),
  '/kivo/social-card/config/close': (call) => setOpen(call, 0),
  '/kivo/social-card/config/edit'(call) {
    const { system } = systemFor(call, ADMINISTRATOR)
    // The leading open: 0 counts only where no configuration exists yet. An open system stays open
    // through an edit.
    system.config = { open: 0, ...system.config, ...configIn(call.fields) }
    return { config: system.config }
  },
  '/kivo/social-card/config/edit-popularize'(call) {
    const { system } = systemFor(call, ADMINISTRATOR)
    // Switches that the call leaves out keep their value here, whereas config/open builds
    // popularizeAttr from the sent ones alone.
    const popularizeAttr = { ...system.config?.popularizeAttr, ...pick(call.fields, SWITCHES, isOn) }
    system.config = { open: 0, ...system.config, popularizeAttr }
    return { config: system.config }
  },
  '/kivo/social-card/config/first-submit-template/info': (call) => ({
    template: systemFor(call, ADMINISTRATOR).system.template,
  }),
  '/kivo/social-card/config/first-submit-template/edit'(call) {
    const { system } = systemFor(call, ADMINISTRATOR)
    const { customIntroJson } = configIn(call.fields)
    // Rules are merged one by one, but the questions are replaced as a whole, even when the call
    // sends none.
    system.template = { ...system.template, ...pick(call.fields, CARD_RULES, Number), customIntroJson }
  },

  '/kivo/social-card/feature/statistic'(call): SocialCardStatistic {
    // Nobody is refused here for lacking a right: card figures need one right and income the
    // other, and whoever lacks it gets zeros.
    const island = islandOf(call)
    const system = cardsIn(call.world, island)
    const isAdmin = may(island, call.user.uid, ADMINISTRATOR)
    const isManager = may(island, call.user.uid, MANAGE_SOCIAL_CARD)
    // The date is in UTC, as are the transTime texts it is compared with. The day's income thus
    // follows the UTC calendar, while dailyCardAmount covers the last 24 hours.
    const today = new Date().toISOString().slice(0, 10)
    const known = isManager ? system.cards.filter(({ state }) => state === 'passed') : []
    const bills = isAdmin ? system.bills : []
    return {
      totalCardAmount: known.length,
      dailyCardAmount: known.filter(({ time }) => Date.now() - time < DAY).length,
      waitListCardAmount: isManager ? waitingIn(system).length : 0,
      dailyIncomeBalance: sum(bills.filter(({ transTime }) => transTime.startsWith(today))),
      totalIncomeBalance: sum(bills),
      hasAdministrator: isAdmin,
      canManageSocialCard: isManager,
    }
  },
  '/pay/account/social-account/bills'(call) {
    const { system } = systemFor(call, ADMINISTRATOR)
    return pageOf(system.bills, call.fields.context, Number(call.fields.size) || 20)
  },

  '/kivo/social-card/cards'(call) {
    const { island, system } = systemFor(call, MANAGE_SOCIAL_CARD)
    // Waiting and rejected cards are dropped before the call's filters apply; hidden ones stay
    // unless hiddenArrStr excludes them.
    const meant = system.cards.filter(({ state }) => state === 'passed').filter(isMeant(call.fields))
    const { list, ...page } = pageOf(meant, call.fields.context, Number(call.fields.size) || 20)
    return { ...page, list: list.map((card) => memberRecord(call.world, island, card)) }
  },
  '/kivo/social-card/cards/audit/next'(call) {
    const { island, system } = systemFor(call, MANAGE_SOCIAL_CARD)
    // Looks at the first waiting card without taking it from the queue, so asking again gives the
    // same card. The number includes it: with three waiting, others holds two and the answer is 3.
    const [card, ...others] = waitingIn(system)
    return {
      card: card ? auditRecord(call.world, island, card) : null,
      waitListCardAmount: card ? others.length + 1 : 0,
    }
  },
  '/kivo/social-card/cards/audit/act'(call) {
    const { auditId, ver, passed, reason } = call.fields
    const { system } = systemFor(call, MANAGE_SOCIAL_CARD)
    const card = waitingIn(system).find(({ id }) => id === Number(auditId))
    // Guards against a stale verdict. If the member submitted again after the manager fetched
    // version 1, the card now has version 2 and the verdict on the old answers is refused.
    if (!card || card.ver !== Number(ver)) return refuse(STATUS.refused, '该交友卡已被处理或更新')
    card.state = isOn(passed ?? '') ? 'passed' : 'rejected'
    card.reason = reason
  },
  '/kivo/social-card/cards/set-hidden'(call) {
    const card = cardFor(call)
    // A missing or non-numeric value gives NaN, which shows the card.
    card.hidden = Number(call.fields.hidden) ? 1 : 0
    return { card: { hidden: card.hidden } }
  },
  '/kivo/social-card/cards/set-time-limited-free'(call) {
    const card = cardFor(call)
    const days = Number(call.fields.days)
    // Counts from now and replaces any period still running: 3 days give about 259200 seconds.
    // Zero, a negative number or no number ends it.
    card.freeUntil = days > 0 ? Date.now() + days * DAY : 0
    return { card: { freeRemainingSeconds: secondsLeft(card) } }
  },
  '/kivo/social-card/cards/edit-extra-field/by-matchmaker'(call) {
    const names = ['matchmakerComment', 'matchmakerRemark', 'matchmakerTag']
    // Only these three fields can be written, and ver stays as it is, so a verdict under way
    // remains valid.
    Object.assign(cardFor(call).answers, pick(call.fields, names, String))
  },
  '/kivo/social-card/cards/delete-by-island-admin'(call) {
    const { system } = systemFor(call, MANAGE_SOCIAL_CARD)
    const card = cardFor(call)
    // Compares objects, not ids, which works because cardFor returns the stored card itself.
    system.cards = system.cards.filter((one) => one !== card)
  },
  '/kivo/social-card/matchmaker/extra-tag/list'(call) {
    // Called only for its check of the right; the tags are the same for each island.
    systemFor(call, MANAGE_SOCIAL_CARD)
    return { list: EXTRA_TAGS.map((tag) => ({ tag })) }
  },

  /** A member fills in the own card, as the phone app has it done; every change is judged anew. */
  '/kivo/social-card/cards/submit'(call) {
    const island = islandOf(call)
    const { uid } = memberOf(island, call.user.uid)
    const system = cardsIn(call.world, island)
    // Refuses both a closed system and one that was never opened.
    if (!system.config?.open) refuse(STATUS.refused, '交友卡未开启')
    // A member has at most one card per island; this one is replaced below, not joined by a
    // second.
    const earlier = system.cards.find((card) => card.uid === uid)
    // The id, hidden mark and free period survive a new submission, while state returns to
    // waiting. New answers lie over the earlier ones, so fields not sent, such as the matchmaker's
    // comment, are kept.
    const card: StoredCard = {
      id: earlier?.id ?? call.world.nextNumber(),
      uid,
      ver: (earlier?.ver ?? 0) + 1,
      state: 'waiting',
      hidden: earlier?.hidden ?? 0,
      freeUntil: earlier?.freeUntil ?? 0,
      time: Date.now(),
      answers: { ...earlier?.answers, ...(JSON.parse(call.fields.cardJson ?? '{}') as Answers) },
    }
    // The new card goes to the end, which keeps the array oldest first and sends a resubmitted
    // card to the back of the queue.
    system.cards = [...system.cards.filter((one) => one !== earlier), card]
    return { cardId: card.id }
  },
}
