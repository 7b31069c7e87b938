/*
 * Answers requests about who invited whom into an island and whether its invitations are open. The
 * state is a map per world, keyed by island id, and the handlers reach it through invitationsOf,
 * which creates an entry when needed. An invite code is derived from the inviter's uid, so no
 * codes are stored; submitting one finds the member it belongs to and records the pair that the
 * history, export and counts read.
 */
import { PERMISSION } from '../codes'
import { refuse, type Endpoints } from '../http'
import { islandFor, islandOf } from '../lookup'
import { pageOf } from '../paging'
import { facesIn } from '../records'
import { spreadsheet } from '../spreadsheet'
import type { Island } from '../types'
import { perWorld, type World } from '../world'

const OPEN = 1
const DAY_MS = 86_400_000
const CODE_TIME_MS = DAY_MS

/**
 * The map runs from the invited uid to the inviter's uid, so a user has at most one inviter, and a
 * second submission replaces the first.
 */
interface Invitations {
  isOpen: boolean
  /** Who came by whose invitation. */
  inviterOf: Map<number, number>
}

/** In every island the first members have invited those after them. */
const invitations = perWorld((world) => {
  const byIsland = new Map<number, Invitations>()
  for (const { id, members } of world.islands.values()) {
    const uids = [...members.keys()]
    // The first five members get no inviter, and the rest are dealt in turn to the first four: the
    // sixth (place 0) goes to uids[0], the ninth (place 3) to uids[3], the tenth (place 4) to
    // uids[0] again.
    const inviterOf = new Map(uids.slice(5).map((uid, place) => [uid, uids[place % 4]!]))
    byIsland.set(id, { isOpen: true, inviterOf })
  }
  return byIsland
})

function invitationsOf(world: World, { id }: Island): Invitations {
  const all = invitations(world)
  // An island added after the seeding has no entry yet; it starts closed and empty, and is stored
  // so that later changes reach the same object.
  if (!all.has(id)) all.set(id, { isOpen: false, inviterOf: new Map() })
  return all.get(id)!
}

const codeOf = (uid: number) => `KV${uid}`
const invitedBy = ({ inviterOf }: Invitations, uid: number) =>
  [...inviterOf].filter(([, inviter]) => inviter === uid).map(([invited]) => invited)

function inviteRecord(world: World, island: Island, uid: number) {
  const { color, fancyColor, ...face } = facesIn(world, island, uid)
  const member = island.members.get(uid)
  // Days of membership are rounded up and start at 1: 25 hours after joining gives '2'. Someone
  // who is not a member gets '0'.
  return {
    ...face,
    nickNameColor: color,
    nickNameFancyColor: fancyColor,
    joinText: member ? String(Math.max(1, Math.ceil((Date.now() - member.joinTime) / DAY_MS))) : '0',
    inviteUserNum: invitedBy(invitationsOf(world, island), uid).length,
  }
}

export const invitationPages: Endpoints = {
  '/g/v1/island/user/invite/info'(call) {
    const { user, world } = call
    const island = islandOf(call)
    const inviteCode = codeOf(user.uid)
    return {
      info: inviteRecord(world, island, user.uid),
      inviteCode,
      inviteQRCodeText: `https://www.kivo.example/i?gNo=${island.gNo}&inv=${inviteCode}`,
    }
  },
  '/g/v1/island/invite/history/list'(call) {
    const { fields, world } = call
    const island = islandOf(call)
    const known = invitationsOf(world, island)
    // A missing or non-numeric queryUid becomes 0, which selects the list of inviters instead of
    // one person's invited users.
    const queried = Number(fields.queryUid) || 0
    const uids = queried ? invitedBy(known, queried) : [...new Set(known.inviterOf.values())]
    const rows = uids.map((uid) => inviteRecord(world, island, uid))
    // Inviters are ranked by how many they brought; the users invited by one person stay in the
    // map's order.
    if (!queried) rows.sort((one, other) => other.inviteUserNum - one.inviteUserNum)
    const { list, context } = pageOf(rows, fields.pageToken, Number(fields.size) || 20)
    return { list, pageToken: context }
  },
  '/g/v1/island/invite/history/export'(call) {
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    const { inviterOf } = invitationsOf(call.world, island)
    const nameOf = (uid: number) => facesIn(call.world, island, uid).nickName
    const rows = [...inviterOf].map(([invited, inviter]) => [
      inviter,
      nameOf(inviter),
      invited,
      nameOf(invited),
    ])
    const table = spreadsheet([['邀请人ID', '邀请人', '被邀请人ID', '被邀请人'], ...rows])
    return { excelUrl: call.storage.keep(`/data/Invite_${island.id}.xlsx`, table) }
  },
  '/g/v1/island/invite/setting/info'(call) {
    const { user, world } = call
    const island = islandOf(call)
    const { inviterOf, isOpen } = invitationsOf(world, island)
    const inviter = inviterOf.get(user.uid)
    const joinTime = island.members.get(user.uid)?.joinTime ?? 0
    // The owner has no time left. For others the day runs from joining: 23 hours after it,
    // 3,600,000 ms remain, sent as 3600 seconds. A caller without a membership counts from 0 and
    // ends up clamped to 0.
    const left = island.uid === user.uid ? 0 : joinTime + CODE_TIME_MS - Date.now()
    return {
      openStatus: isOpen ? OPEN : 2,
      inviteByNickName: inviter ? (world.accounts.get(inviter)?.nickName ?? '') : '',
      remainSubmitCodeSecond: isOpen && !inviter ? Math.max(0, Math.floor(left / 1000)) : 0,
    }
  },
  '/g/v1/island/user/submit/invite/code'(call) {
    const { fields, user, world } = call
    const island = islandOf(call)
    // There is no index of codes, so the code of each member is rebuilt until one matches; a
    // missing code matches nobody.
    const uid = [...island.members.keys()].find((member) => codeOf(member) === fields.inviteCode?.trim())
    if (!uid || uid === user.uid) refuse(-1, '邀请码无效')
    invitationsOf(world, island).inviterOf.set(user.uid, uid)
    return { success: true, inviteByNickName: world.accounts.get(uid)?.nickName ?? '' }
  },
  '/g/v1/island/invite/setting/op'(call) {
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    // Any op other than 1 closes invitations.
    invitationsOf(call.world, island).isOpen = Number(call.fields.op) === OPEN
  },
  '/g/v1/island/invite/history/reset'(call) {
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    invitationsOf(call.world, island).inviterOf.clear()
  },
}
