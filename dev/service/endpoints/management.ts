/*
 * Gives managers their views and tools for an island: muted and banned users, the log of actions,
 * and who may begin private chats. Mutes and bans are read from the island itself, the log comes
 * from actionLog, and chat settings live in a map per world. Handlers first resolve the island
 * through a permission check, then filter, page and turn the rows into records with facesIn.
 */
import { ACTIONS, actionLog, logAction, type Action } from '../action-log'
import { PERMISSION } from '../codes'
import type { Call, Endpoints } from '../http'
import { islandFor, islandOf } from '../lookup'
import { removeMember } from '../membership'
import { pageOf } from '../paging'
import { facesIn } from '../records'
import type { Island } from '../types'
import { perWorld, type World } from '../world'

const managed = (call: Call) => islandFor(call, PERMISSION.MANAGE_MEMBERS)

/**
 * A mute ends by comparison with the clock, so an expired one drops out of the lists without being
 * cleared from the member.
 */
const muted = (island: Island) =>
  [...island.members.values()].filter(({ mutedUntil }) => mutedUntil > Date.now())
const mutes = (world: World, island: Island) =>
  muted(island).map(({ uid, mutedUntil }) => ({
    ...facesIn(world, island, uid),
    islandId: island.id,
    expireTime: mutedUntil,
  }))
const bans = (world: World, island: Island) =>
  [...island.bans.keys()].map((uid) => facesIn(world, island, uid))

/**
 * The four fields are taken out of the action so that the spread does not send them under their
 * stored names; they return as actionType, userId, roleInfo and targetUserInfo. The last two are
 * absent for an action without a role or target.
 */
function actionRecord(world: World, island: Island, { uid, kind, role, targetUid, ...action }: Action) {
  const { nickName, avatarUrl } = facesIn(world, island, uid)
  const target = targetUid ? facesIn(world, island, targetUid) : undefined
  return {
    ...action,
    actionType: kind,
    userId: uid,
    nickName,
    avatarUrl,
    roleInfo: role && { title: role.title, color: role.color },
    targetUserInfo: target && { nickName: target.nickName, color: target.color },
  }
}

/** Who may begin private chats in an island, by its id. */
const chatSettings = perWorld(
  () => new Map<number, { open: number; roleIdList: number[]; memberUidList: number[] }>(),
)
/**
 * Serves as the list endpoint and as the first step of a change, so both demand administrator
 * rights.
 */
function chatSettingOf(call: Call) {
  const { id } = islandFor(call, PERMISSION.ADMINISTRATOR)
  const known = chatSettings(call.world)
  const setting = known.get(id) ?? { open: 0, roleIdList: [], memberUidList: [] }
  // The default is stored even on a read, so that changeChat alters the object kept in the map and
  // not a loose copy.
  known.set(id, setting)
  return setting
}
/**
 * Removes the id first and then appends it, so adding twice leaves no duplicate: [3, 5] with '3'
 * becomes [5, 3] when adding and [5] when deleting. A missing id leaves the contents as they are.
 */
function changeList(list: number[], id: string | undefined, isIn: boolean) {
  const others = list.filter((one) => one !== Number(id))
  return id && isIn ? [...others, Number(id)] : others
}
/**
 * A request may carry a role, a member, both or neither. The open value is applied when present,
 * for creating and deleting alike.
 */
function changeChat(call: Call, isIn: boolean) {
  const setting = chatSettingOf(call)
  const { open, roleId, memberUid } = call.fields
  if (open !== undefined) setting.open = Number(open)
  setting.roleIdList = changeList(setting.roleIdList, roleId, isIn)
  setting.memberUidList = changeList(setting.memberUidList, memberUid, isIn)
}

export const management: Endpoints = {
  '/island/v3/islands/{islandId}/punishments': (call) =>
    pageOf(mutes(call.world, managed(call)), call.fields.context, Number(call.fields.size) || 15),
  '/g/v1/island/punishment/member/search'(call) {
    const { fields, world } = call
    const island = managed(call)
    const keyword = (fields.keyword ?? '').toLowerCase()
    // Type 1 searches the mutes and renames their expiry for this endpoint; any other type
    // searches the bans, which carry no expiry.
    const people =
      Number(fields.searchType) === 1
        ? mutes(world, island).map(({ expireTime, ...face }) => ({ ...face, punishExpireTimeMs: expireTime }))
        : bans(world, island)
    // Matches part of the nickname or of the uid, ignoring case; an empty keyword keeps everybody.
    const hits = people.filter(({ uid, nickName }) => `${nickName} ${uid}`.toLowerCase().includes(keyword))
    const { list, context } = pageOf(hits, fields.pageToken, Number(fields.size) || 15)
    return { list, pageToken: context }
  },
  '/island/banned-user-count': (call) => ({
    count: [...managed(call).bans.keys()].filter((uid) => islandOf(call).members.has(uid)).length,
  }),
  '/island/remove-banned-user'(call) {
    const island = managed(call)
    for (const uid of island.bans.keys()) {
      // A ban can name someone who is not in the island, and such an entry is passed over. The
      // count endpoint applies the same test.
      if (island.members.has(uid)) removeMember(call.world, call.publish, island, uid)
    }
    logAction(call, island, { kind: 1, content: '批量移出了被封禁的用户' })
  },

  'GET /administrator/action/type': { open: () => ({ list: ACTIONS }) },
  '/administrator/action/manager/list'(call) {
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    const uids = new Set(actionLog(call.world).map(({ uid }) => uid))
    return { list: [...uids].map((uid) => facesIn(call.world, island, uid)) }
  },
  '/administrator/action/list'(call) {
    const { fields, world } = call
    const island = islandFor(call, PERMISSION.ADMINISTRATOR)
    // An absent filter lets all rows through. targetUserId is compared with the action's uid, not
    // with its targetUid, and lastId keeps the rows with smaller ids.
    const rows = actionLog(world).filter(
      ({ islandId, kind, uid, id }) =>
        islandId === island.id &&
        (!fields.actionType || kind === Number(fields.actionType)) &&
        (!fields.targetUserId || uid === Number(fields.targetUserId)) &&
        (!fields.lastId || id < Number(fields.lastId)),
    )
    const size = Number(fields.pageSize) || 20
    const list = rows.slice(0, size).map((action) => actionRecord(world, island, action))
    // lastId is sent only when rows are left over: with 45 rows and a size of 20, the first two
    // answers carry the id of their last row, and the third, with 5 rows, carries none.
    return { list, lastId: rows.length > size ? list.at(-1)?.id : undefined }
  },

  '/island/v4/chat/setting/list': chatSettingOf,
  '/island/v4/chat/setting/create': (call) => changeChat(call, true),
  '/island/v4/chat/setting/delete': (call) => changeChat(call, false),
}
