import type { Endpoints } from '../http'
import type { Account } from '../types'
import { perWorld, type World } from '../world'

interface ChatLimit {
  open: boolean
  islandIds: Set<number>
}

const limits = perWorld(() => new Map<number, ChatLimit>())

function limitOf(world: World, uid: number): ChatLimit {
  const limit = limits(world).get(uid) ?? { open: false, islandIds: new Set() }
  limits(world).set(uid, limit)
  return limit
}

/** Whether somebody may write to a user who has not been written to before. */
export function mayStartChat(world: World, { uid, follows }: Account, other: Account): boolean {
  const { open, islandIds } = limitOf(world, other.uid)
  const areFriends = follows.includes(other.uid) && other.follows.includes(uid)
  return !open || areFriends || [...islandIds].some((id) => world.islands.get(id)?.members.has(uid))
}

/** By whom the user wants to be written to. */
export const privacy: Endpoints = {
  '/account/chat/setting/list'({ user, world }) {
    const { open, islandIds } = limitOf(world, user.uid)
    return { open: Number(open), islandIdList: [...islandIds] }
  },
  '/account/chat/setting/create'({ fields, user, world }) {
    const limit = limitOf(world, user.uid)
    if (fields.open) limit.open = fields.open === '1'
    if (fields.islandId) limit.islandIds.add(Number(fields.islandId))
  },
  '/account/chat/setting/delete'({ fields, user, world }) {
    limitOf(world, user.uid).islandIds.delete(Number(fields.islandId))
  },
}
