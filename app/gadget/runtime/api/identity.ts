/** The identity groups of an island, as the small pages know them. */
import type { Flag, Id, UserBrief } from '@/core/types'
import { apiRequest, path } from '../requests'
import { WHOLE_LIST, type Cursor, type CursorPage } from './common'

export interface IdentityMember extends UserBrief {
  /** 1 for the island's owner. */
  role: number
  color?: string
  relationship?: number
  followed?: Flag
}

export interface IdentityRole {
  id: number
  title: string
  color: string
  level?: number
  permissionRequire?: number
}

/** With a `roleId` only those who hold that group. */
export const listIdentityMembers = ({
  islandId,
  ...fields
}: { islandId: Id; roleId?: Id; query?: string } & Cursor) =>
  apiRequest.post<CursorPage<IdentityMember>>(path`/islandIdentity/${islandId}/members`, fields, WHOLE_LIST)
export const listIdentityRoles = ({ islandId }: { islandId: Id }) =>
  apiRequest.post<{ list: IdentityRole[] }>(path`/islandIdentity/${islandId}/roles`, {}, WHOLE_LIST)
