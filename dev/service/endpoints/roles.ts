import { logAction } from '../action-log'
import { ITEM, PERMISSION, STATUS } from '../codes'
import { refuse, type Call, type Endpoints } from '../http'
import { islandFor, islandOf, memberOf } from '../lookup'
import { setRole } from '../membership'
import { hex, MEMBER_PERMISSION, parseHex } from '../permissions'
import { heldRoles, roleRecord } from '../records'
import type { Island, Role } from '../types'
import { holders } from './members'

const SPEAKER = MEMBER_PERMISSION | PERMISSION.MENTION
const MODERATOR = SPEAKER | PERMISSION.MANAGE_MEMBERS | PERMISSION.MANAGE_MESSAGES | PERMISSION.MANAGE_VOICES

const TEMPLATES = [
  {
    templateId: 1,
    title: '成员',
    description: '只有基础权限，适合给成员分类',
    permission: hex(MEMBER_PERMISSION),
  },
  { templateId: 2, title: '嘉宾', description: '可以@所有人，适合活动嘉宾', permission: hex(SPEAKER) },
  { templateId: 3, title: '管理员', description: '可以管理成员、消息和语音频道', permission: hex(MODERATOR) },
  {
    templateId: 4,
    title: '超级管理员',
    description: '拥有除解散群以外的全部权限',
    permission: hex(PERMISSION.ADMINISTRATOR),
  },
]

const listOf = (island: Island) => ({
  list: island.roles.map((role) => ({ ...roleRecord(role), countMember: holders(island, role.id).length })),
})

export function roleOf(island: Island, roleId: unknown): Role {
  return island.roles.find(({ id }) => id === Number(roleId)) ?? refuse(STATUS.refused, '身份组不存在')
}

/** Puts the roles in this order, highest first. */
export function rank(island: Island, roles: Role[]) {
  island.roles = roles
  for (const [place, role] of roles.entries()) role.level = roles.length - place
}

export const tellIsland = ({ publish }: Call, island: Island) =>
  publish.island(island, ITEM.islandPermission, { id: island.id, islandId: island.id })

/** Gives or takes a role, and tells the member that rights have changed. */
export function changeRole(call: Call, uid: number, holds: boolean, seconds = -1) {
  const { fields, params, world, publish } = call
  const island = islandFor(call, PERMISSION.MANAGE_ROLES)
  const role = roleOf(island, params.roleId ?? fields.roleId)
  const member = memberOf(island, uid)
  const content = `${holds ? '授予' : '移除'}了<@!${uid}>的身份组<@&${role.id}>`
  logAction(call, island, { kind: 3, content, role, targetUid: uid })
  setRole(world, publish, island, member, { roleId: role.id, holds, seconds })
}

export const roles: Endpoints = {
  '/island/v3/islands/{islandId}/roles': { open: (call) => listOf(islandOf(call)) },
  '/island/v3/islands/{islandId}/roles/max-level-role-member-count': {
    open(call) {
      const { list } = listOf(islandOf(call))
      return { list: list.map(({ countMember, ...role }) => ({ ...role, memberCount: countMember })) }
    },
  },
  '/island/v3/roles/templates': () => ({ list: TEMPLATES }),
  '/island/v3/islands/{islandId}/roles/create'(call) {
    const { fields, world } = call
    const island = islandFor(call, PERMISSION.MANAGE_ROLES)
    const role: Role = {
      id: world.nextNumber(),
      title: fields.title || '新身份组',
      level: 1,
      color: fields.color ?? '',
      fancyColor: '',
      permission: parseHex(fields.permission),
      description: '',
    }
    rank(island, [...island.roles, role])
    logAction(call, island, { kind: 3, content: `创建了身份组<@&${role.id}>`, role })
    tellIsland(call, island)
    return { ...listOf(island), role: roleRecord(role) }
  },
  '/island/v4/islands/roles/edit'(call) {
    const { fields } = call
    const island = islandFor(call, PERMISSION.MANAGE_ROLES)
    const role = roleOf(island, fields.roleId)
    role.title = fields.title ?? role.title
    role.color = fields.color ?? role.color
    role.fancyColor = fields.fancyColor ?? role.fancyColor
    role.description = fields.description ?? role.description
    if (fields.permission !== undefined) role.permission = parseHex(fields.permission)
    tellIsland(call, island)
    return listOf(island)
  },
  '/island/v3/islands/{islandId}/roles/{roleId}/delete'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_ROLES)
    const role = roleOf(island, call.params.roleId)
    rank(
      island,
      island.roles.filter((one) => one !== role),
    )
    tellIsland(call, island)
    return listOf(island)
  },
  '/island/v3/islands/{islandId}/roles/resort'(call) {
    const island = islandFor(call, PERMISSION.MANAGE_ROLES)
    const order = (JSON.parse(call.fields.json || '[]') as unknown[]).map((id) => roleOf(island, id))
    if (new Set(order).size !== island.roles.length) refuse(STATUS.refused, '身份组已变化，请重试')
    rank(island, order)
    tellIsland(call, island)
    return listOf(island)
  },

  '/island/v3/islands/{islandId}/members/{userId}/roles': {
    open(call) {
      const island = islandOf(call)
      return { list: heldRoles(island, island.members.get(Number(call.params.userId))) }
    },
  },
  '/island/v4/islands/{islandId}/members/roles/check'(call) {
    const roleIds = JSON.parse(call.fields.roleIdJson || '[]') as (number | string)[]
    const held = islandOf(call).members.get(call.user.uid)?.roleIds ?? []
    return { hasRole: roleIds.some((id) => held.includes(Number(id))) }
  },
  '/island/v3/islands/{islandId}/members/{userId}/roles/{roleId}/grant': (call) =>
    changeRole(call, Number(call.params.userId), true),
  '/island/v3/islands/{islandId}/members/{userId}/roles/{roleId}/revoke': (call) =>
    changeRole(call, Number(call.params.userId), false),
  '/island/v4/islands/roles/addMembers'(call) {
    const wanted = JSON.parse(call.fields.reqJson || '[]') as { uid: number | string; expireSecond: number }[]
    for (const { uid, expireSecond } of wanted) changeRole(call, Number(uid), true, expireSecond)
  },
  '/island/v4/islands/roles/editMemberExpireTime'(call) {
    const { fields } = call
    const uid = Number(fields.userId)
    changeRole(call, uid, true, Number(fields.expireTime))
    const ends = memberOf(islandOf(call), uid).roleEnds?.get(Number(fields.roleId))
    return { roleMember: { roleId: Number(fields.roleId), userId: uid, expireTimeMs: ends ?? -1 } }
  },
}
