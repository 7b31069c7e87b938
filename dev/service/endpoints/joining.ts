/*
 * Decides how a user becomes a member, by island.joinAuth: at once, after a right answer or a
 * passed test, or through an application that a reviewer handles. The paths that succeed end in
 * admit, which adds the member and publishes the news. Managers edit the rules held by
 * joinRulesOf, while joining itself checks island.questions, so the handlers that change the rules
 * copy the active questions across. Applications stay on the island after they are handled and
 * change their status.
 */
import { ITEM, JOIN, PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { joinRulesOf, usualPassNum } from '../join-rules'
import { islandFor, islandOf } from '../lookup'
import { removeMember } from '../membership'
import { pageOf } from '../paging'
import { may } from '../permissions'
import { islandRecord, memberRecord } from '../records'
import type { Account, Application, Island, Question } from '../types'
import type { World } from '../world'

const WAITING = 1

/** Makes the user a member and tells the island and the user's other clients. */
function admit(
  { world, publish }: Pick<Call, 'world' | 'publish'>,
  island: Island,
  uid: number,
  subType: typeof ITEM.memberAccepted | typeof ITEM.joinedElsewhere,
) {
  // The ban is checked here and not in join, so that it also covers passed tests and accepted
  // applications. It precedes addMember, so a refusal adds nobody.
  if (island.bans.has(uid)) refuse(STATUS.refused, '你已被该群封禁')
  world.addMember(island, uid)
  // Membership comes first because the records below describe the user as a member. The island
  // gets the member record, and the user gets the island record under a subtype that tells
  // acceptance from joining on another client.
  publish.island(island, ITEM.memberJoin, memberRecord(world, island, uid))
  publish.user(uid, subType, islandRecord(world, island, uid))
  // Built again with the user as viewer, unlike the record published to the island.
  return memberRecord(world, island, uid, uid)
}

function applicationRecord(world: World, application: Application) {
  const { applicant, operator } = {
    applicant: world.accounts.get(application.uid),
    operator: world.accounts.get(application.operatorUid),
  }
  // An account or island that cannot be found gives empty names, so old applications can still be
  // listed.
  return {
    ...application,
    islandTitle: world.islands.get(application.islandId)?.title ?? '',
    nickName: applicant?.nickName ?? '',
    avatarUrl: applicant?.avatarUrl ?? '',
    usingNftAvatar: 0,
    operator: application.operatorUid,
    operatorNickName: operator?.nickName ?? '',
    operatorAuditNickName: '',
  }
}

const isReviewer = (island: Island, uid: number) => may(island, uid, PERMISSION.MANAGE_MEMBERS)

/**
 * Covers applications of any status in the islands the user may review, highest id first. flatMap
 * makes a new array, so sorting leaves the islands' own lists alone.
 */
export const reviewable = (world: World, user: Account) =>
  world
    .islandsOf(user.uid)
    .filter((island) => isReviewer(island, user.uid))
    .flatMap((island) => island.applications)
    .sort((a, b) => b.id - a.id)

function apply(call: Call, island: Island) {
  const { fields, user, world, publish } = call
  // One waiting application per user and island. A handled one no longer has this status and does
  // not block another try.
  const known = island.applications.find((one) => one.uid === user.uid && one.status === WAITING)
  if (known) refuse(STATUS.refused, '已提交申请，请等待审批')
  const application: Application = {
    id: world.nextNumber(),
    islandId: island.id,
    uid: user.uid,
    reason: fields.reason ?? '',
    resourceJson: fields.resourceJson ?? '',
    status: WAITING,
    operatorUid: 0,
    createTime: Date.now(),
    lastUpdateTime: Date.now(),
  }
  island.applications.push(application)
  // Sent to reviewers one by one instead of to the whole island, because it contains the
  // applicant's reason.
  for (const uid of island.members.keys()) {
    if (isReviewer(island, uid)) publish.user(uid, ITEM.joinApply, applicationRecord(world, application))
  }
  return { joinApply: applicationRecord(world, application) }
}

/**
 * Missing or empty data is read as '{}' and yields no answers; malformed JSON throws.
 */
const answersOf = ({ fields }: Call) =>
  (JSON.parse(fields.requestJsonData || '{}') as { contentList?: string[] }).contentList ?? []

function takeTest(call: Call, island: Island) {
  const answers = answersOf(call)
  // Answers are matched by position and exact text: with right answers A, B, C, sending A, C, C
  // counts 2, which passes when passNum is 2.
  const correctNum = island.questions.filter(({ right }, index) => answers[index] === right).length
  const { passNum } = joinRulesOf(call.world, island).ext
  // The result is sent as 1 or 0, and both work as the condition below.
  const pass = Number(correctNum >= passNum)
  // A failed test stores nothing and leaves member undefined, while the score is still returned.
  const member = pass ? admit(call, island, call.user.uid, ITEM.joinedElsewhere) : undefined
  return { island: islandRecord(call.world, island, call.user.uid), member, correctNum, pass, passNum }
}

/**
 * Checks run from the special answers to the plain one: applications and tests return their own
 * shapes, the refusals follow, and whatever is left is admitted directly.
 */
function join(call: Call) {
  const island = islandOf(call)
  const { uid } = call.user
  // Repeating the request is harmless: a member gets their record back and no second join is
  // published.
  if (island.members.has(uid)) return { member: memberRecord(call.world, island, uid, uid) }
  if (island.joinAuth === JOIN.apply) return apply(call, island)
  if (island.joinAuth === JOIN.test) return takeTest(call, island)
  // Compares the first answer, trimmed, with the first question's right answer; an answer list
  // that is missing fails the comparison.
  if (island.joinAuth === JOIN.question && answersOf(call)[0]?.trim() !== island.questions[0]?.right) {
    refuse(STATUS.wrongAnswer, '回答错误')
  }
  if (island.joinAuth === JOIN.nobody) refuse(STATUS.refused, '该群不允许任何人加入')
  if (island.joinAuth === JOIN.inviteCode && !call.fields.inviteCode)
    refuse(STATUS.refused, '需要邀请码才能加入')
  return { member: admit(call, island, uid, ITEM.joinedElsewhere) }
}

/** Only managers learn which answer is right. */
const questionRecord = ({ question, answers, right }: Question, isManager = false) => ({
  question,
  answerList: answers.map((content) => (isManager ? { content, correct: content === right } : { content })),
})

interface SentQuestion {
  question: string
  answerList: { content: string; correct?: boolean }[]
}
interface SentRule {
  joinType: number
  joinIslandExt: { channelId: number; passNum: number; notifyType: number }
  questionList?: SentQuestion[]
}
/**
 * Takes the first option marked correct, or undefined when none is.
 */
const rightOf = ({ answerList }: SentQuestion) => answerList.find(({ correct }) => correct)?.content

export const joining: Endpoints = {
  '/island/v4/islands/{islandId}/join/config/web': {
    open(call) {
      const island = islandOf(call)
      const application = island.applications.find(({ uid }) => uid === call.user?.uid)
      // The arrow around questionRecord matters: passed to map directly, it would receive the
      // index as isManager, and questions after the first would reveal their right answers to
      // people who have yet to join.
      return {
        configVO: {
          joinType: island.joinAuth,
          questionList: island.questions.map((question) => questionRecord(question)),
          joinIslandExt: {},
        },
        hasRecord: application?.status === WAITING,
        content: application?.status === WAITING ? application.reason : '',
      }
    },
  },
  '/island/v4/islands/{islandId}/join/config/all'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_MEMBERS)
    const { entries, bank, ext } = joinRulesOf(call.world, island)
    // Entries for applications are stored without a right answer and keep their text in
    // answers[0], hence the fallback.
    const configList = [...entries].map(([joinType, { question, answers, right }]) => ({
      joinType,
      question,
      answer: right ?? answers[0] ?? '',
    }))
    return {
      configVO: {
        joinType: island.joinAuth,
        configList,
        joinIslandExt: { ...ext, totalNum: bank.length },
      },
    }
  },
  '/island/v4/islands/{islandId}/join/config/create'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_MEMBERS)
    const rules = joinRulesOf(call.world, island)
    // Missing or malformed JSON throws here, before any rule has been changed.
    const { joinType, joinIslandExt, questionList } = JSON.parse(
      call.fields.requestJsonData ?? '',
    ) as SentRule
    const { channelId, passNum, notifyType } = joinIslandExt
    // The three fields are picked by name, so the totalNum that the config answer adds to them is
    // not stored if a client sends it back.
    rules.ext = { channelId, passNum, notifyType }
    island.joinAuth = joinType
    // A test asks the questions of the bank, which are edited through a separate endpoint.
    if (joinType === JOIN.test) island.questions = rules.bank
    const [sent] = questionList ?? []
    // Without a question the type and limits are already changed, and the stored entries keep
    // their texts.
    if (!sent) return
    const answer = rightOf(sent) ?? ''
    const isOpen = joinType === JOIN.apply
    // An application question has no right answer, so its text goes into answers. With the option
    // '42' marked correct, an application stores answers ['42'], and a question type stores no
    // answers and right '42'.
    const question = { question: sent.question, answers: isOpen ? [answer] : [] }
    const stored: Question = isOpen ? question : { ...question, right: answer }
    // Stored per join type, so the text of one type survives a switch to another.
    rules.entries.set(joinType, stored)
    island.questions = [stored]
  },
  '/island/v4/islands/{islandId}/join/questions'(call) {
    const island = islandOf(call)
    const { bank } = joinRulesOf(call.world, island)
    // The list goes to non-reviewers as well, but the correct flags are added for reviewers alone.
    return { list: bank.map((question) => questionRecord(question, isReviewer(island, call.user.uid))) }
  },
  '/island/v4/islands/{islandId}/join/questions/create'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_MEMBERS)
    const rules = joinRulesOf(call.world, island)
    const { questionList } = JSON.parse(call.fields.requestJsonData ?? '') as { questionList: SentQuestion[] }
    rules.bank = questionList.map((sent) => ({
      question: sent.question,
      answers: sent.answerList.map(({ content }) => content),
      right: rightOf(sent),
    }))
    // Keeps the test passable: an unset or zero limit takes the usual one, and none exceeds the
    // bank. A limit of 8 with 5 questions becomes 5.
    rules.ext.passNum = Math.min(rules.ext.passNum || usualPassNum(rules.bank), rules.bank.length)
    // The bank is a new array, so a running test must be pointed at it or it would keep asking the
    // old questions.
    if (island.joinAuth === JOIN.test) island.questions = rules.bank
    return { passNum: rules.ext.passNum }
  },
  '/island/v4/islands/{islandId}/join': join,
  /** How gadget pages ask. */
  '/island/join': join,
  '/island/v3/islands/{islandId}/leave'(call) {
    const { user, world, publish } = call
    const island = islandOf(call)
    // The owner has to stay, since dismissal and other checks rely on island.uid.
    if (island.uid === user.uid) refuse(STATUS.refused, '群主不能退出自己的群')
    removeMember(world, publish, island, user.uid)
  },
  '/island/v4/members/join/apply'({ fields, user, world }) {
    const { list, ...page } = pageOf(reviewable(world, user), fields.context, Number(fields.size) || 20)
    return { ...page, list: list.map((application) => applicationRecord(world, application)) }
  },
  '/island/v4/users/@me/join/apply'({ fields, user }) {
    // The mark only moves forward, so a late request with a smaller id, or none, does not make
    // read applications unread.
    user.readApplyId = Math.max(user.readApplyId ?? 0, Number(fields.applyId) || 0)
  },
  '/island/v4/users/@me/join/apply/unread/count': ({ user, world }) => ({
    count: reviewable(world, user).filter(
      ({ id, status }) => status === WAITING && id > (user.readApplyId ?? 0),
    ).length,
    hasPermission: world.islandsOf(user.uid).some((island) => isReviewer(island, user.uid)),
  }),
  '/island/v3/islands/{islandId}/apply/{applyId}/handle'(call) {
    const { fields, params, user, world } = call
    const island = islandFor(call, PERMISSION.MANAGE_MEMBERS)
    const application = island.applications.find(({ id }) => id === Number(params.applyId))
    // An unknown id gives undefined and is refused like a handled application, so an application
    // is decided once.
    if (application?.status !== WAITING) refuse(STATUS.refused, '该申请已被处理')
    const accepted = Number(fields.status) === 1
    // The submitted value is not the stored one: 1 is stored as 2, and anything else as -1.
    application.status = accepted ? 2 : -1
    application.operatorUid = user.uid
    application.lastUpdateTime = Date.now()
    if (accepted) admit(call, island, application.uid, ITEM.memberAccepted)
    return { joinApply: applicationRecord(world, application) }
  },
}
