import type { Call } from './http'
import type { Island, Role } from './types'
import { perWorld } from './world'

export const ACTIONS = [
  { id: 1, name: '处罚成员' },
  { id: 2, name: '解除处罚' },
  { id: 3, name: '权限与身份组' },
  { id: 4, name: '编辑群资料' },
]

export interface Action {
  id: number
  islandId: number
  /** An id of `ACTIONS`. */
  kind: number
  uid: number
  createTime: number
  /** With tokens for the role and the user that it names. */
  content: string
  desc?: string
  role?: Role
  targetUid?: number
}

/** What managers did, newest first. */
export const actionLog = perWorld((): Action[] => [])

export function logAction(
  { world, user }: Pick<Call, 'world' | 'user'>,
  island: Island,
  action: Pick<Action, 'kind' | 'content' | 'desc' | 'role' | 'targetUid'>,
) {
  const { uid } = user
  const entry = { id: world.nextNumber(), islandId: island.id, uid, createTime: Date.now(), ...action }
  actionLog(world).unshift(entry)
}
