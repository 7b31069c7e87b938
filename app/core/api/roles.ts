import { parsePermission } from '../permission'
import { apiClient, path, type RequestOptions } from '../requests/http'
import { newRow, once } from '../requests/outcome'
import type { Replies } from '../requests/replies'
import type { Role } from '../types'
import type { Id, InIsland, OfMember } from './common'

type RoleList = { list: Role[] }
/** The endpoints of one role take its id under this name. */
type OfGroup = InIsland & { groupId: Id }

export const listIslandRoles = ({ islandId }: InIsland) =>
  apiClient.post<Replies['/island/v3/islands/{islandId}/roles']>(path`/island/v3/islands/${islandId}/roles`)
/** The roles with the number of members whose highest role they are. */
export const getMaxLevelRoleMemberCount = ({ islandId }: InIsland, options?: RequestOptions) =>
  apiClient.post<{
    list: {
      roleId: number
      title: string
      level: number
      color?: string
      fancyColor?: string
      memberCount?: number
    }[]
  }>(path`/island/v3/islands/${islandId}/roles/max-level-role-member-count`, {}, options)
export const getRoleTemplates = () =>
  apiClient.post<{ list: { templateId: number; title: string; description?: string; permission: string }[] }>(
    '/island/v3/roles/templates',
  )

/** Roles don't say who made them, so the trace looks at everybody's. */
export const createRole = /* @__PURE__ */ once(
  ({
    islandId,
    ...fields
  }: InIsland & { title: string; color?: string; permission?: string; templateId?: Id }) =>
    apiClient.post<RoleList & { role: Role }>(path`/island/v3/islands/${islandId}/roles/create`, fields),
  ({ islandId, title, color, permission }) =>
    newRow({
      async read() {
        const { list } = await listIslandRoles({ islandId })
        return list.map((role) => ({ ...role, rights: parsePermission(role.permission) }))
      },
      shown: { title, color, rights: permission && parsePermission(permission) },
      replyOf: async (role) => ({ list: (await listIslandRoles({ islandId })).list, role }),
    }),
)
export const editIslandRole = ({
  groupId,
  ...fields
}: OfGroup & {
  title?: string
  color?: string
  permission?: string
  privilege?: string
  description?: string
  fancyColor?: string
}) =>
  apiClient.post<Replies['/island/v4/islands/roles/edit']>('/island/v4/islands/roles/edit', {
    ...fields,
    roleId: groupId,
  })
export const deleteRole = ({ islandId, groupId }: OfGroup) =>
  apiClient.post<RoleList>(path`/island/v3/islands/${islandId}/roles/${groupId}/delete`)
/** `json` is the JSON text of the role ids, highest first. */
export const resortRoles = ({ islandId, json }: InIsland & { json: string }) =>
  apiClient.post<RoleList>(path`/island/v3/islands/${islandId}/roles/resort`, { json })

// The roles of a member.
export const getIslandMemberRoles = ({ islandId, userId }: OfMember) =>
  apiClient.post<RoleList>(path`/island/v3/islands/${islandId}/members/${userId}/roles`)
export const grantMemberRole = ({ islandId, userId, roleId }: OfMember & { roleId: Id }) =>
  apiClient.post(path`/island/v3/islands/${islandId}/members/${userId}/roles/${roleId}/grant`)
export const revokeMemberRole = ({ islandId, userId, roleId }: OfMember & { roleId: Id }) =>
  apiClient.post(path`/island/v3/islands/${islandId}/members/${userId}/roles/${roleId}/revoke`)
/** Gives a role to several members; -1 seconds is for good. */
export const addRoleMembers = ({
  reqJson,
  ...fields
}: InIsland & { roleId: Id; reqJson: string | { uid: Id; expireSecond: number }[] }) =>
  apiClient.post('/island/v4/islands/roles/addMembers', {
    ...fields,
    reqJson: typeof reqJson === 'string' ? reqJson : JSON.stringify(reqJson),
  })
/** `expireTime` is in seconds from now, -1 for good. */
export const editMemberRoleExpireTime = (fields: OfMember & { roleId: Id; expireTime: number }) =>
  apiClient.post<{ roleMember: { expireTimeMs: number } }>(
    '/island/v4/islands/roles/editMemberExpireTime',
    fields,
  )

/** Whether the user holds one of the roles; `roleIdJson` is the JSON text of their ids. */
export const checkMemberRoles = ({ islandId, roleIdJson }: InIsland & { roleIdJson: string }) =>
  apiClient.post<{ hasRole: boolean }>(path`/island/v4/islands/${islandId}/members/roles/check`, {
    roleIdJson,
  })
export const checkIdentityRole = ({ islandId, roleId }: InIsland & { roleId: Id }) =>
  apiClient.post<{ hasRole: boolean; isMember: boolean }>(
    path`/islandIdentity/${islandId}/roles/${roleId}/check`,
  )
