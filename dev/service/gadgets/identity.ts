/*
 * Serves the small pages for roles, channel limits, islands that may not be forwarded and a few
 * administration chores, all by editing the world's objects in place. A handler that concerns an
 * island or channel first looks it up through islandOf, islandFor or channelFor, and the changes
 * to roles and channel limits made here end with tellIsland. Rights travel to and from the pages
 * as small bit sets, which bitsOf, setBits and limited translate to the program's own permission
 * bits. Giving and taking roles is left to changeRole, whether for one role or for a whole list
 * through holdsExactly. The one store kept here is blocks, separate for each world.
 */
import { ITEM, PERMISSION, STATUS } from '../codes'
import { changeRole, rank, roleOf, tellIsland } from '../endpoints/roles'
import { refuse, type Call, type Endpoints } from '../http'
import { channelFor, islandFor, islandOf, memberOf } from '../lookup'
import { pageOf } from '../paging'
import { punishments } from '../punishments'
import { facesIn, rolesOf } from '../records'
import type { Island, Role } from '../types'
import { perWorld } from '../world'
import { BASE_RIGHTS } from './shared'

const COLORS = '#E6001F #F67E08 #FECC2B #2E8B57 #24B5E2 #4798B3 #C933C4 #DB7093 #6E7376'.split(' ')

/** Small pages know five of a role's rights, each as a bit. */
const bitsOf = ({ permission }: Role) =>
  BASE_RIGHTS.reduce((bits, right, place) => bits | (permission & right ? 1 << place : 0), 0)
/**
 * The reverse of bitsOf: the bit at each place decides the right at the same place in BASE_RIGHTS.
 * With bits 5 (binary 101) the first and third rights are set and the others of BASE_RIGHTS
 * cleared. Rights outside that list keep their value, so the small pages can't wipe what they
 * don't know. NaN counts as 0 in bit operations.
 */
function setBits(role: Role, bits: number) {
  for (const [place, right] of BASE_RIGHTS.entries()) {
    role.permission = bits & (1 << place) ? role.permission | right : role.permission & ~right
  }
}
/**
 * The role's full permission value stays out of the answer, which carries just the packed bits
 * that setBits can read back.
 */
const groupRecord = (role: Role) => {
  const { id, title, color, level } = role
  return { id, title, color, level, permissionRequire: bitsOf(role) }
}

/** What can be limited to some roles: to see a channel (1), and to write there (2). */
const LIMITED: Record<number, number> = {
  1: PERMISSION.VIEW_CHANNEL,
  2: PERMISSION.SEND_MESSAGES | PERMISSION.PUBLISH_ARTICLES,
}
/**
 * One kind of limit at a time: 3, a missing field or text that is no number finds no entry and is
 * refused.
 */
const limited = (right: unknown) => LIMITED[Number(right)] ?? refuse(STATUS.refused, '权限不存在')

/**
 * A missing field counts as an empty list. The entries become numbers because they are compared
 * with numeric ids through includes and ===, which would never match text.
 */
const numbersIn = (json = '[]') => (JSON.parse(json) as unknown[]).map(Number)

/**
 * Makes the member's roles equal to the wanted list by changing the differences alone. With roles
 * 3 and 5 held and 5 and 8 wanted, 3 is revoked, 8 is granted and 5 is not touched.
 */
function holdsExactly(call: Call, island: Island, uid: number, wanted: number[]) {
  const held = memberOf(island, uid).roleIds
  // The role goes to changeRole as a path parameter, so each change gets its own copy of the call
  // with roleId as text; the original call stays as it was.
  const change = (roleId: number, holds: boolean) =>
    changeRole({ ...call, params: { ...call.params, roleId: String(roleId) } }, uid, holds)
  // filter builds a new list before the first change, so the loop is not disturbed if held is
  // altered on the way.
  for (const roleId of held.filter((id) => !wanted.includes(id))) change(roleId, false)
  for (const roleId of wanted.filter((id) => !held.includes(id))) change(roleId, true)
}

/** An island's identity groups as the small pages ask for them; they are the client's roles. */
export const identity: Endpoints = {
  '/islandIdentity/{islandId}/members'(call) {
    const { fields, user, world } = call
    const island = islandOf(call)
    // A missing, zero or unreadable roleId becomes 0, which the filter below takes as members of
    // any role.
    const roleId = Number(fields.roleId) || 0
    const word = (fields.query ?? '').trim().toLowerCase()
    // The role is checked before the rows are built, the word only afterwards, because the
    // nickname comes from facesIn. A word matches part of a nickname in either case, but a uid
    // only as a whole: 12 finds uid 12 and not 123.
    const rows = [...island.members.values()]
      .filter(({ roleIds }) => !roleId || roleIds.includes(roleId))
      .map((member) => ({
        ...facesIn(world, island, member.uid),
        role: member.uid === island.uid ? 1 : 0,
        color: rolesOf(island, member)[0]?.color ?? '',
        relationship: user.follows.includes(member.uid) ? 1 : 0,
      }))
      .filter(({ uid, nickName }) => !word || nickName.toLowerCase().includes(word) || String(uid) === word)
    // The size falls back to 20 when it is missing, unreadable or 0.
    return pageOf(rows, fields.context, Number(fields.size) || 20)
  },
  '/islandIdentity/{islandId}/roles': (call) => ({ list: islandOf(call).roles.map(groupRecord) }),
  '/islandIdentity/{islandId}/members/@me/roles/max'(call) {
    const island = islandOf(call)
    // The first entry of rolesOf is taken as the highest role, as it is for the name color in the
    // member list. With no entry the answer is an empty object.
    const [highest] = rolesOf(island, island.members.get(call.user.uid))
    return highest ? { role: groupRecord(highest) } : {}
  },
  '/islandIdentity/{islandId}/roles/create'(call) {
    const { fields, world } = call
    const island = islandFor(call, PERMISSION.MANAGE_ROLES)
    const { title = '', color = '' } = fields
    // Blank titles are refused, but the title is stored as sent, with any spaces around it.
    if (!title.trim()) refuse(STATUS.refused, '请填写身份组名称')
    const role = {
      id: world.nextNumber(),
      title,
      color,
      fancyColor: '',
      level: 1,
      permission: 0,
      description: '',
    }
    // The rights are set before the island is told, so the new role is complete by then. Without
    // permissionRequire it starts with no rights at all.
    setBits(role, Number(fields.permissionRequire))
    // rank is given the complete new order, here with the new role at the end; deleting and
    // sorting go the same way.
    rank(island, [...island.roles, role])
    tellIsland(call, island)
  },
  '/islandIdentity/{islandId}/roles/{roleId}/edit'(call) {
    const { fields } = call
    const island = islandFor(call, PERMISSION.MANAGE_ROLES)
    const role = roleOf(island, call.params.roleId)
    // Title and color keep their old values when they are not sent, while the base rights are
    // replaced as one set.
    role.title = fields.title ?? role.title
    role.color = fields.color ?? role.color
    setBits(role, Number(fields.permissionRequire))
    tellIsland(call, island)
  },
  '/islandIdentity/{islandId}/roles/{roleId}/delete'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_ROLES)
    // The filter below compares the objects themselves, so it relies on roleOf returning the very
    // object that island.roles holds.
    const gone = roleOf(island, call.params.roleId)
    rank(
      island,
      island.roles.filter((role) => role !== gone),
    )
    tellIsland(call, island)
  },
  '/islandIdentity/{islandId}/roles/sort'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_ROLES)
    const order = JSON.parse(call.fields.jsonStr ?? '[]') as { id: number }[]
    // The order must name as many roles as the island has now. An order made before someone added
    // or deleted a role is turned down, since ranking by it would miss a role or name one that is
    // gone.
    if (order.length !== island.roles.length) refuse(STATUS.refused, '身份组已变化，请重试')
    rank(
      island,
      order.map(({ id }) => roleOf(island, id)),
    )
    tellIsland(call, island)
  },
  'GET /islandIdentity/colors': { open: () => ({ list: COLORS }) },

  '/islandIdentity/{islandId}/members/{userId}/roles/{roleId}/grant': (call) =>
    changeRole(call, Number(call.params.userId), true),
  '/islandIdentity/{islandId}/members/{userId}/roles/{roleId}/revoke': (call) =>
    changeRole(call, Number(call.params.userId), false),
  '/islandIdentity/{islandId}/members/{userId}/roles/grants'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_ROLES)
    holdsExactly(call, island, Number(call.params.userId), numbersIn(call.fields.roleIdJson))
  },

  '/island/channel/info'(call) {
    // This path carries the channel's id in the fields, while channelFor is handed it as a path
    // parameter, so the call is copied with other params.
    const { channel } = channelFor(
      { ...call, params: { channelId: call.fields.id ?? '' } },
      PERMISSION.VIEW_CHANNEL,
    )
    // A limit counts as on when the channel denies at least one of its permissions. Denying
    // PUBLISH_ARTICLES alone gives 2, denying VIEW_CHANNEL as well gives 3.
    const newPermissionRequire = [1, 2].reduce(
      (bits, right) => bits | (channel.deny & limited(right) ? right : 0),
      0,
    )
    return { channel: { id: channel.id, title: channel.title, newPermissionRequire } }
  },
  '/island/channel/{channelId}/listGroupByPermission'(call) {
    const { island, channel } = channelFor(call, PERMISSION.VIEW_CHANNEL)
    const right = limited(call.fields.permissionRequire)
    // Overwrites of type 1 belong to roles, with the role's id in relatedId. Going through
    // island.roles afterwards keeps the island's order and drops ids that match no role.
    const ids = channel.overwrites.filter(({ type, allow }) => type === 1 && allow & right)
    return {
      list: island.roles.filter(({ id }) => ids.some(({ relatedId }) => relatedId === id)).map(groupRecord),
    }
  },
  '/island/channel/{channelId}/grantPermission'(call) {
    const { fields, world } = call
    const { island, channel } = channelFor(call, PERMISSION.MANAGE_CHANNELS | PERMISSION.EDIT_CHANNELS)
    const right = limited(fields.newPermissionRequire)
    const isLimited = Number(fields.switchType) === 1
    // A limit works in two halves: the channel denies the right, and the overwrites of the chosen
    // roles allow it again. Switching the limit off lifts the denial and leaves no such exceptions
    // behind.
    channel.deny = isLimited ? channel.deny | right : channel.deny & ~right
    // Clearing first makes the sent list the whole list. If roles 4 and 6 had the right and 6 and
    // 9 are sent, 4 loses it, 6 gets it back and 9 gets a new overwrite. Other allowed rights
    // stay.
    for (const overwrite of channel.overwrites) if (overwrite.type === 1) overwrite.allow &= ~right
    for (const relatedId of isLimited ? numbersIn(fields.identityGroupIdJson) : []) {
      // An existing overwrite is extended, which keeps its other bits and means an id sent twice
      // adds just one entry.
      const known = channel.overwrites.find((one) => one.type === 1 && one.relatedId === relatedId)
      if (known) known.allow |= right
      else channel.overwrites.push({ id: world.nextNumber(), type: 1, relatedId, allow: right, deny: 0 })
    }
    tellIsland(call, island)
  },
}

/** The islands whose content must not be forwarded, by island. */
const blocks = perWorld(() => new Map<number, Set<number>>())
function setBlocked(call: Call, isBlocked: boolean) {
  const island = islandFor(call, PERMISSION.MANAGE_MEMBERS)
  // The set is made on first use and stored at once, so later calls find the same one. Blocking
  // twice or releasing an island that isn't blocked changes nothing.
  const blocked = blocks(call.world).get(island.id) ?? new Set()
  blocks(call.world).set(island.id, blocked)
  if (isBlocked) blocked.add(Number(call.params.blockedId))
  else blocked.delete(Number(call.params.blockedId))
}

/** What else the small administration pages ask for. */
export const smallAdministration: Endpoints = {
  '/island/statisticInfo'(call) {
    const { members } = islandFor(call, PERMISSION.MANAGE_MEMBERS)
    // Sample figures: visits and chats follow the number of members, so 12 members give 36 and 12,
    // and the rest is fixed.
    return {
      statistic: {
        yesterdayNewMember: 7,
        yesterdayVisited: members.size * 3,
        yesterdayChatCount: members.size,
        percentOfNewMember: 0.07,
        percentOfVisited: -0.123,
        percentOfChatCount: 0,
      },
    }
  },
  '/island/v3/islands/{islandId}/punishments/{punishmentId}/delete'(call) {
    islandFor(call, PERMISSION.MANAGE_MEMBERS)
    const records = punishments(call.world)
    const place = records.findIndex(({ id }) => id === Number(call.params.punishmentId))
    // Without the check, an unknown id would give place -1, and splice would remove the last
    // record.
    if (place >= 0) records.splice(place, 1)
  },
  '/island/group/resort'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_CHANNELS)
    const order = numbersIn(call.fields.groupIdJsonStr)
    // Groups missing from the order have index -1 and so come first, in their present order:
    // groups 1, 2, 3 with the order 3, 1 become 2, 3, 1.
    island.groups.sort((one, other) => order.indexOf(one.id) - order.indexOf(other.id))
    island.sortConfig = undefined
    call.publish.island(island, ITEM.sortChannel, { islandId: island.id })
  },
  '/island/resortGroupAndChannel'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_CHANNELS)
    const order = JSON.parse(call.fields.jsonStr ?? '[]') as { id: number; channelList: { id: number }[] }[]
    for (const { id: groupId, channelList } of order) {
      for (const [sort, { id }] of channelList.entries()) {
        const channel = island.channels.find((one) => one.id === id)
        // Places count from 1, and the channel moves to the group it is listed under, whichever it
        // was in before. Unknown ids are passed over, and channels that aren't listed keep their
        // group and place.
        if (channel) Object.assign(channel, { groupId, sort: sort + 1 })
      }
    }
    island.sortConfig = undefined
    call.publish.island(island, ITEM.sortChannel, { islandId: island.id })
  },
  '/island/searchIsland'({ fields, world }) {
    const word = (fields.query ?? '').trim()
    // An empty word is part of every title, so it finds all islands that aren't dismissed. Unlike
    // the member search, this one heeds upper and lower case.
    const found = [...world.islands.values()].filter(
      ({ dismissed, title }) => !dismissed && title.includes(word),
    )
    const { list, ...page } = pageOf(found, fields.context, Number(fields.size) || 20)
    return { ...page, list: list.map(({ id, title, coverUrl }) => ({ id, title, coverUrl })) }
  },
  '/island/v3/islands/{islandId}/blocks'(call) {
    const { fields, world } = call
    // Ids without an island in this world give an empty list and vanish in flatMap, so they are
    // gone before the pages are cut.
    const blocked = [...(blocks(world).get(islandOf(call).id) ?? [])].flatMap(
      (id) => world.islands.get(id) ?? [],
    )
    const { list, ...page } = pageOf(blocked, fields.context, Number(fields.size) || 20)
    return { ...page, list: list.map(({ id, title, coverUrl }) => ({ blockIslandId: id, title, coverUrl })) }
  },
  '/island/v3/islands/{islandId}/blocks/to-island/{blockedId}/block': (call) => setBlocked(call, true),
  '/island/v3/islands/{islandId}/blocks/to-island/{blockedId}/release': (call) => setBlocked(call, false),
}
