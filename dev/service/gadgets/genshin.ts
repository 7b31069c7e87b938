/*
 * Answers the calls of a gadget for finding team mates in Genshin: labels, characters, player
 * cards, recruits and their comments. The state sits in what games yields for a world and in the
 * genshin field of the accounts; handlers change it in place, so later calls see the change. A
 * recruit runs from publish through join, leave and kick until its owner ends it or its time is
 * up. Handlers under open may run without a user and read user?.uid, while the plain ones count on
 * a user. Checks that refuse come before the first change to a team or a comment.
 */
import type { GenshinRecruit, PartyMember, RecruitComment } from '../../../app/gadget/genshin_recruit/api'
import type { UserBrief } from '../../../app/core/types'
import type { GenshinCardInfo, GenshinItem, GenshinLabel } from '../../../app/gadget/runtime/api/genshin'
import { STATUS } from '../codes'
import { emojiFile } from '../game-pictures'
import { refuse, type Call, type Endpoints } from '../http'
import { pageOf } from '../paging'
import { briefRecord } from '../records'
import { perWorld, type World } from '../world'

const MINUTE = 60_000
const IN_ANOTHER_TEAM = -17_001
const OPEN = 1
const OVER = 2
const PUBLIC = 1

const ELEMENTS: Record<string, { emoji: string; names: string[] }> = {
  风: { emoji: '🍃', names: ['琴', '温迪', '砂糖'] },
  岩: { emoji: '🪨', names: ['凝光', '诺艾尔'] },
  雷: { emoji: '⚡', names: ['丽莎', '北斗', '刻晴', '菲谢尔', '雷泽'] },
  水: { emoji: '💧', names: ['芭芭拉', '莫娜', '行秋'] },
  火: { emoji: '🔥', names: ['安柏', '班尼特', '迪卢克', '可莉', '香菱'] },
  冰: { emoji: '❄️', names: ['凯亚', '重云', '七七'] },
  // Of no element that the pages know.
  无: { emoji: '', names: ['旅行者'] },
}
/**
 * Ids follow the order of the table: 琴 is 3001, 凝光 3004 and 旅行者 3022. A name put in the middle
 * moves all later ids, and with them which characters the seeded accounts own.
 */
const CHARACTERS = Object.entries(ELEMENTS)
  .flatMap(([element, { emoji, names }]) => names.map((name) => ({ name, element, emoji })))
  .map((character, place) => ({ ...character, id: 3001 + place }))

/** What each level of the labels is called, and every way through them. */
const LEVELS = ['玩法', '内容', '地点']
/**
 * One line is one way down, its names parted by ASCII commas, so no name may hold one. The long
 * name near the end has only full-width commas and stays whole. Seeded recruits use just the first
 * 14 lines.
 */
const CHAINS = `
秘境,圣遗物,风龙废墟
秘境,圣遗物,无妄坡
秘境,天赋素材,清泉镇
秘境,天赋素材,华光林
秘境,武器素材,瑶光滩
讨伐,世界首领,晨曦酒庄
讨伐,世界首领,琥牢山
讨伐,周常首领,奔狼领
讨伐,周常首领,风龙废墟
采集,矿石,翠玦坡
采集,矿石,天遒谷
采集,特产,轻策庄
每日委托
闲逛,拍照,庆云顶
闲逛,拍照,孤云阁
闲逛,一起看风景、聊天、听音乐，不打怪也不赶路，随时可以离开的那一种
闲逛,<img src=x onerror=alert(1)>
`
  .trim()
  .split('\n')

/**
 * Holds each prefix of a chain once, in the order of first sight: 秘境, then 秘境,圣遗物, then
 * 秘境,圣遗物,风龙废墟. Set drops the prefixes that chains share.
 */
const labels = [
  ...new Set(
    CHAINS.flatMap((chain) => chain.split(',').map((_, at, names) => names.slice(0, at + 1).join(','))),
  ),
]
/**
 * Ids start at 1, which leaves 0 for the top level, above all labels.
 */
const idOf = (chain: string) => labels.indexOf(chain) + 1

/** The labels below a chain; below the empty one those of the top level. */
function labelsBelow(chain: string): GenshinLabel[] {
  // The added comma makes only whole names match and cuts the chain off the label's name. For 秘境
  // it leaves 圣遗物 (2), 天赋素材 (5) and 武器素材 (8); an empty chain stays empty, so labels without a
  // comma remain.
  const start = chain && `${chain},`
  return labels
    .filter((label) => label.startsWith(start) && !label.slice(start.length).includes(','))
    .map((label) => ({ id: idOf(label), name: label.slice(start.length) }))
}

/**
 * What is stored of a recruit. The owner's name and the like, the head count and hasJoined are
 * left out, since recruitRecord works them out anew for each viewer.
 */
type Recruit = Omit<GenshinRecruit, Exclude<keyof UserBrief, 'uid'> | 'currentCount' | 'hasJoined'> & {
  /** The owner is the first. */
  members: number[]
}

interface Comment {
  id: number
  recruitId: number
  uid: number
  content: string
  createTime: number
  /**
   * 0 for a comment on the recruit itself, otherwise the id of such a comment. Replies to replies
   * get the same parent, so threads are two levels deep.
   */
  parentId: number
  /**
   * Whom a reply answers, which parentId alone can't tell once replies are flattened.
   */
  repliedUid?: number
}

const CALLS = [
  '缺一个奶妈，能听指挥就行，打完一轮就散',
  '挂机党勿扰，刷满体力再走',
  '新手第一次打，求大佬带带我',
  '求大世界矿石，拿完就走，绝不碰箱子',
  '一起拍照！服装不限，最好会弹琴',
  '今晚刷到十二点，固定队优先，开语音',
]

const games = perWorld((world) => {
  const uids = [...world.accounts.keys()]
  // Accounts get their parts by their place: the first three are used by name below, and others
  // begins with the fourth.
  const [first = 0, second = 0, third = 0, ...others] = uids
  for (const [place, uid] of uids.entries()) {
    // The fourth account has not said yet what it plays as.
    if (place === 3) continue
    const genshin = {
      gameUid: String(100_200_300 + uid * 7),
      worldLevel: 1 + (place % 8),
      gameServer: 1 + (place % 2),
    }
    Object.assign(world.accounts.get(uid)!, { genshin })
  }
  const now = Date.now()
  // Owners begin with the sixth account. That passes over the fourth, which has no genshin field,
  // so the spread of that field below finds one for each owner.
  const owners = others.slice(2)
  // The newest comes first, as publish keeps it too. Places that divide by 6 end soon, place 6
  // after 1 + 1 = 2 minutes, while place 1 lasts 40 + 45 = 85 minutes.
  const recruits = Array.from({ length: 30 }, (_, place): Recruit => {
    const uid = owners[place % owners.length] ?? first
    const memberCount = 2 + (place % 3)
    return {
      id: world.nextNumber(),
      uid,
      type: PUBLIC,
      memberCount,
      content: CALLS[place % CALLS.length]!,
      ysLabelArrayStr: CHAINS[place % 14]!,
      ...world.accounts.get(uid)!.genshin!,
      createTime: now - place * 9 * MINUTE,
      // Some are about to end.
      expireTime: now + (place % 6 ? 40 + place * 45 : 1 + place / 6) * MINUTE,
      status: OPEN,
      members: [uid],
    }
  })
  // The second account is in a team already, and another one is full.
  recruits[1]!.members.push(second)
  // Place 2 asks for 2 + 2 = 4 members, so slice(-3) adds the last three owners to its own and the
  // team is full.
  recruits[2]!.members = [recruits[2]!.uid, ...owners.slice(-recruits[2]!.memberCount + 1)]
  // A reply to a reply takes over its parent's parentId, and a reply to a top comment takes that
  // comment's id. The endpoint for new comments keeps the same rule.
  const say = (uid: number, content: string, age: number, parent?: Comment): Comment => ({
    id: world.nextNumber(),
    recruitId: recruits[1]!.id,
    uid,
    content,
    createTime: now - age * MINUTE,
    parentId: parent?.parentId || parent?.id || 0,
    repliedUid: parent?.uid,
  })
  const question = say(third, '还缺输出吗？', 30)
  // Four replies are one more than commentRecord sends along, so countSubComment exceeds the
  // length of recentlySubComment here.
  const replies = ['缺，来', '我也想来', '等我五分钟', '上线了'].map((text, place) =>
    say(place % 2 ? second : recruits[1]!.uid, text, 25 - place, question),
  )
  const comments = [question, ...replies, say(second, '已经准备好了', 10)]
  // The first account owns the characters with odd ids, the second those whose id doesn't divide
  // by 3: it has 3001 and 3002 but not 3003.
  const owned = new Map(
    [first, second].map((uid, place) => [
      uid,
      new Set(CHARACTERS.filter(({ id }) => id % (2 + place)).map(({ id }) => id)),
    ]),
  )
  return { recruits, comments, owned, hidden: new Set([second]) }
})

const accountOf = (world: World, uid: number) =>
  world.accounts.get(uid) ?? refuse(STATUS.refused, '用户不存在')

/**
 * Running out of time doesn't change status, so both have to be tested wherever a team counts as
 * open.
 */
const isRunning = ({ status, expireTime }: Recruit) => status === OPEN && expireTime > Date.now()

/**
 * Takes members out before the spread, so the list of uids isn't sent, only its length and whether
 * the viewer is in it. A viewer of 0 stands for nobody.
 */
const recruitRecord = (
  world: World,
  { members, ...recruit }: Recruit,
  viewerUid: number,
): GenshinRecruit => ({
  ...briefRecord(accountOf(world, recruit.uid)),
  ...recruit,
  currentCount: members.length,
  hasJoined: members.includes(viewerUid),
})

function commentRecord(world: World, comment: Comment): RecruitComment {
  const { repliedUid, recruitId: _, ...fields } = comment
  // Stored order is the order of writing, so the three replies sent along are the oldest. The
  // recursion below ends after one step, because no comment has a reply as its parent.
  const replies = games(world).comments.filter(({ parentId }) => parentId === comment.id)
  return {
    ...briefRecord(accountOf(world, comment.uid)),
    ...fields,
    repliedNickName: world.accounts.get(repliedUid ?? 0)?.nickName,
    recentlySubComment: replies.slice(0, 3).map((reply) => commentRecord(world, reply)),
    countSubComment: replies.length,
    countGratitude: comment.uid % 9,
  }
}

function recruitOf({ world, fields, params }: Pick<Call, 'world' | 'fields' | 'params'>): Recruit {
  // The id may come from the path or from either of two fields. Without one Number gives NaN,
  // which equals no id, and the call is refused.
  const id = Number(params.recruitId ?? fields.recruitId ?? fields.id)
  return games(world).recruits.find((recruit) => recruit.id === id) ?? refuse(STATUS.refused, '组队不存在')
}

function ownRecruit(call: Call): Recruit {
  const recruit = recruitOf(call)
  return recruit.uid === call.user.uid ? recruit : refuse(STATUS.noPermission, '没有权限')
}

/** Who owns a team ends it by leaving. */
function leave(recruit: Recruit, uid: number) {
  // The members stay listed in an ended team; isRunning then keeps it from counting as theirs. For
  // anyone else a new array replaces the old one, and a uid that isn't in the team changes
  // nothing.
  if (recruit.uid === uid) recruit.status = OVER
  else recruit.members = recruit.members.filter((one) => one !== uid)
}

const teamOf = ({ world, user }: Call) =>
  games(world).recruits.find((recruit) => isRunning(recruit) && recruit.members.includes(user.uid))

/** Nobody is in two teams: who insists leaves the first one. */
function leaveOtherTeam(call: Call) {
  const other = teamOf(call)
  if (!other) return
  // Fields are text, so only the word 'true' counts as insisting. The refusal has a code of its
  // own, apart from those in STATUS.
  if (call.fields.force !== 'true') refuse(IN_ANOTHER_TEAM, '您正在其他队伍中')
  leave(other, call.user.uid)
}

function formOf({ fields }: Call) {
  const expireTime = Number(fields.expireTime)
  const memberCount = Number(fields.memberCount)
  // Written as a negated comparison so that NaN, from a missing or malformed time, is refused as
  // well; expireTime <= Date.now() would let it through.
  if (!(expireTime > Date.now())) refuse(STATUS.refused, '过期时间不正确')
  if (![2, 3, 4].includes(memberCount)) refuse(STATUS.refused, '联机人数不正确')
  return {
    type: Number(fields.type),
    memberCount,
    content: fields.content ?? '',
    ysLabelArrayStr: fields.ysLabelArrayStr ?? '',
    gameUid: fields.gameUid ?? '',
    worldLevel: Number(fields.worldLevel),
    expireTime,
  }
}

const ownedBy = (world: World, uid: number) => {
  const { owned } = games(world)
  const known = owned.get(uid) ?? new Set<number>()
  // Stores a new set at once, since setItemStorage adds to the set it gets back and the addition
  // would otherwise be lost.
  owned.set(uid, known)
  return known
}

export const genshin: Endpoints = {
  '/genshin/label/list'({ fields }) {
    const parentId = Number(fields.parentId)
    // Nothing lies below "any label".
    if (parentId < 0) return { title: '', list: [] }
    // Parent 0 or a missing one finds no label and gives the top level. Parent 1 is 秘境, a chain of
    // one name, so the title is LEVELS[1], 内容, and the list holds what lies below it.
    const chain = labels[parentId - 1] ?? ''
    return { title: LEVELS[chain ? chain.split(',').length : 0], list: labelsBelow(chain) }
  },
  '/genshin/label/recently'({ fields }) {
    const names = (fields.labelArrStr ?? '').split(',').filter(Boolean)
    // Gives the choices at each level of a chosen chain. For 秘境,圣遗物 these are the top labels, then
    // those below 秘境; a level under an unknown name comes out empty and is dropped below.
    const levels = names.map((_, depth) => ({
      title: LEVELS[depth],
      labelList: labelsBelow(names.slice(0, depth).join(',')),
    }))
    return { list: levels.filter(({ labelList }) => labelList.length > 0) }
  },

  '/genshinItem/listV2': {
    open({ fields, user, world }) {
      // Somebody else's uid goes first, then the user's own; with neither it is 0, whose set stays
      // empty because only users change their sets.
      const owned = ownedBy(world, Number(fields.otherUid) || user?.uid || 0)
      const list = CHARACTERS.filter(
        ({ id, name }) => (fields.filterType !== '1' || owned.has(id)) && name.includes(fields.query ?? ''),
      )
      const { list: shown, ...page } = pageOf(list, fields.context, Number(fields.size) || 10)
      return {
        ...page,
        list: shown.map(({ id, name, element, emoji }): GenshinItem => ({
          id,
          name,
          picUrl: `${world.origin}/genshin/role/${encodeURIComponent(name)}.png`,
          count: Number(owned.has(id)),
          itemObject: {
            element,
            elementPicUrl: emoji && `${world.origin}/genshin/element/${emojiFile(emoji)}`,
          },
        })),
      }
    },
  },
  '/genshinItem/setItemStorage'({ fields, user, world }) {
    const owned = ownedBy(world, user.uid)
    // A count of 0 and a missing one both take the character away; larger counts are not kept, as
    // the set knows only owned or not.
    if (Number(fields.count)) owned.add(Number(fields.itemId))
    else owned.delete(Number(fields.itemId))
  },

  '/genshin/userInfo': {
    open({ fields, user, world }): GenshinCardInfo {
      const uid = Number(fields.otherUid)
      const account = accountOf(world, uid)
      const isHide = games(world).hidden.has(uid)
      // Owners still see their own number. For others the empty gameUid is spread last and so
      // overrides the one from account.genshin, while isHide tells them why.
      const isSecret = isHide && uid !== user?.uid
      return { user: briefRecord(account), ...account.genshin, isHide, ...(isSecret && { gameUid: '' }) }
    },
  },
  '/genshin/updateUserInfo'({ fields, user }) {
    // Recruits hold their own copy of these values, so teams already published keep the old ones.
    user.genshin = {
      gameUid: fields.gameUid ?? '',
      worldLevel: Number(fields.worldLevel),
      gameServer: Number(fields.gameServer),
    }
  },
  '/genshin/hideGameUid'({ fields, user, world }) {
    const { hidden } = games(world)
    if (Number(fields.isHide)) hidden.add(user.uid)
    else hidden.delete(user.uid)
  },

  '/genshinRecruit/list': {
    open({ fields, user, world }) {
      const { gameServer, worldLevel, label = '' } = fields
      // A label matches whole names from the top of the chain, thanks to the comma added on both
      // sides: 秘境,圣遗物 finds 秘境,圣遗物,无妄坡. A server or world level of 0, or none, lets all through.
      const shown = games(world)
        .recruits.filter((recruit) => recruit.type === PUBLIC && isRunning(recruit))
        .map((recruit) => recruitRecord(world, recruit, user?.uid ?? 0))
        .filter(
          (recruit) =>
            (!Number(gameServer) || recruit.gameServer === Number(gameServer)) &&
            (!Number(worldLevel) || recruit.worldLevel === Number(worldLevel)) &&
            `${recruit.ysLabelArrayStr},`.startsWith(label && `${label},`),
        )
      return pageOf(shown, fields.context, Number(fields.size) || 20)
    },
  },
  '/genshinRecruit/recentlyJoined': (call) => ({ recruitId: teamOf(call)?.id ?? 0 }),
  '/genshinRecruit/get': {
    open(call) {
      const { world, user } = call
      const recruit = recruitOf(call)
      const partyMemberList = recruit.members.map((uid): PartyMember => {
        const account = accountOf(world, uid)
        // The owner's number is the one given with the recruit, which may differ from that of the
        // account.
        const gameUid = uid === recruit.uid ? recruit.gameUid : (account.genshin?.gameUid ?? '')
        return { ...briefRecord(account), gameUid }
      })
      return { ysRecruit: recruitRecord(world, recruit, user?.uid ?? 0), partyMemberList }
    },
  },
  '/genshinRecruit/publish'(call) {
    const { fields, user, world } = call
    // The form is checked before the old team is left, so a mistake in it doesn't cost the user
    // their place there.
    const form = formOf(call)
    leaveOtherTeam(call)
    const recruit: Recruit = {
      ...form,
      gameServer: Number(fields.gameServer) || 1,
      id: world.nextNumber(),
      uid: user.uid,
      createTime: Date.now(),
      status: OPEN,
      members: [user.uid],
    }
    games(world).recruits.unshift(recruit)
    return { ysRecruit: recruitRecord(world, recruit, user.uid) }
  },
  '/genshinRecruit/update'(call) {
    // Both arguments are worked out before anything is assigned, so neither a stranger nor a bad
    // form changes the recruit. The form has no gameServer, which therefore stays.
    const recruit = Object.assign(ownRecruit(call), formOf(call))
    return { ysRecruit: recruitRecord(call.world, recruit, call.user.uid) }
  },
  '/genshinRecruit/join'(call) {
    const recruit = recruitOf(call)
    const { members, memberCount } = recruit
    // Joining twice is no error and adds no second entry. It also means that the team left below
    // is never this one, so members is still the recruit's own array at the push.
    if (members.includes(call.user.uid)) return
    if (!isRunning(recruit)) refuse(STATUS.refused, '组队已结束')
    if (members.length >= memberCount) refuse(STATUS.refused, '队伍已满')
    leaveOtherTeam(call)
    members.push(call.user.uid)
  },
  '/genshinRecruit/leave': (call) => leave(recruitOf(call), call.user.uid),
  '/genshinRecruit/kick': (call) => {
    const recruit = ownRecruit(call)
    // Passing the owner to leave would end the whole team, so kicking oneself does nothing.
    if (Number(call.fields.kickUid) !== recruit.uid) leave(recruit, Number(call.fields.kickUid))
  },
  '/genshinRecruit/finish': (call) => void (ownRecruit(call).status = OVER),

  '/genshinRecruit/{recruitId}/commentList': {
    open(call) {
      const { id } = recruitOf(call)
      const parentId = Number(call.fields.parentId) || 0
      // The filter makes a new array, so sorting, newest first, leaves the stored order alone, on
      // which commentRecord relies for its replies.
      const rows = games(call.world)
        .comments.filter((comment) => comment.recruitId === id && comment.parentId === parentId)
        .sort((one, other) => other.createTime - one.createTime)
      const { list, ...page } = pageOf(rows, call.fields.context, Number(call.fields.size) || 20)
      return { ...page, list: list.map((comment) => commentRecord(call.world, comment)) }
    },
  },
  '/genshinRecruit/comment'(call) {
    const { fields, user, world } = call
    const { comments } = games(world)
    // Finds nothing when the comment isn't a reply; parentId then becomes 0 and repliedUid stays
    // undefined.
    const answered = comments.find(({ id }) => id === Number(fields.replyCommentId))
    if (!fields.content?.trim()) refuse(STATUS.refused, '评论内容不能为空')
    const comment: Comment = {
      id: world.nextNumber(),
      recruitId: recruitOf(call).id,
      uid: user.uid,
      content: fields.content,
      createTime: Date.now(),
      parentId: answered?.parentId || answered?.id || 0,
      repliedUid: answered?.uid,
    }
    comments.push(comment)
    return { comment: commentRecord(world, comment) }
  },
  '/genshinRecruit/comment/{commentId}/delete'({ params, user, world }) {
    const { comments, recruits } = games(world)
    const comment = comments.find(({ id }) => id === Number(params.commentId))
    const owner = recruits.find(({ id }) => id === comment?.recruitId)?.uid
    if (!comment) return
    // Both the writer of a comment and the owner of the recruit may delete it.
    if (![comment.uid, owner].includes(user.uid)) refuse(STATUS.noPermission, '没有权限')
    // Replies go with their parent: deleting the seeded question removes it and its four replies,
    // while deleting a reply removes just that one.
    const isGone = ({ id, parentId }: Comment) => [id, parentId].includes(comment.id)
    // Refills the same array, because the world's state holds on to it. The remaining comments are
    // worked out before splice empties it.
    comments.splice(0, comments.length, ...comments.filter((one) => !isGone(one)))
  },
}
