import { PERMISSION } from './codes'
import type { Channel, Island } from './types'

/** A permission value travels as hexadecimal text. */
export const hex = (value: number) => value.toString(16)
export const parseHex = (text: string | undefined) => Number.parseInt(text || '0', 16) || 0

/** What every member may do unless a role or a channel says otherwise. */
export const MEMBER_PERMISSION =
  PERMISSION.MODIFY_NICKNAME |
  PERMISSION.VIEW_CHANNEL |
  PERMISSION.SEND_MESSAGES |
  PERMISSION.CREATE_REACTION |
  PERMISSION.PUBLISH_ARTICLES |
  PERMISSION.PUBLISH_COMMENTS |
  PERMISSION.SEARCH_ARTICLE |
  PERMISSION.CONNECT |
  PERMISSION.SPEAK |
  PERMISSION.APPLY_MIC

const ALL_PERMISSIONS = Object.values(PERMISSION).reduce((all, bit) => all | bit, 0)

/** What the user may do in the island, before any channel has its say. */
export function islandPermission(island: Island, uid: number): number {
  const member = island.members.get(uid)
  if (!member) return island.open && island.viewAuth !== 2 ? PERMISSION.VIEW_CHANNEL : 0
  if (island.uid === uid) return ALL_PERMISSIONS
  const granted = island.roles
    .filter(({ id }) => member.roleIds.includes(id))
    .reduce((all, role) => all | role.permission, island.permission)
  return granted & PERMISSION.ADMINISTRATOR ? ALL_PERMISSIONS : granted
}

/** Whether the channel costs nothing, or the user's subscription still runs. */
export const hasPaid = ({ sale }: Pick<Channel, 'sale'>, uid: number) =>
  !sale || (sale.until.get(uid) ?? 0) > Date.now()

/** The channel's own masks come first, then those for the user's roles, then those for the user alone. */
export function channelPermission(island: Island, channel: Channel, uid: number): number {
  const base = islandPermission(island, uid)
  if (base & PERMISSION.ADMINISTRATOR) return base
  const roleIds = island.members.get(uid)?.roleIds ?? []
  const forRoles = channel.overwrites.filter(
    ({ type, relatedId }) => type === 1 && roleIds.includes(relatedId),
  )
  const forUser = channel.overwrites.filter(({ type, relatedId }) => type === 2 && relatedId === uid)
  const layers = [[channel], forRoles, forUser]
  const permission = layers.reduce((value, masks) => {
    const deny = masks.reduce((all, mask) => all | mask.deny, 0)
    const allow = masks.reduce((all, mask) => all | mask.allow, 0)
    return (value & ~deny) | (island.members.has(uid) ? allow : 0)
  }, base)
  return hasPaid(channel, uid) ? permission : permission & ~PERMISSION.VIEW_CHANNEL
}

/** Whether the user may do this in the channel. */
export const mayIn = (island: Island, channel: Channel, uid: number, bit: number) =>
  (channelPermission(island, channel, uid) & bit) !== 0

export const may = (island: Island, uid: number, bit: number) => (islandPermission(island, uid) & bit) !== 0
