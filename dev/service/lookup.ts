/** What the paths and fields of a call name, or a refusal that says what is wrong. */
import { PERMISSION, STATUS } from './codes'
import { refuse, type Call } from './http'
import { may, mayIn } from './permissions'
import type { Account, Island } from './types'

type Named = Pick<Call<Account | undefined>, 'params' | 'fields' | 'world' | 'user'>

const noPermission = () => refuse(STATUS.noPermission, '没有权限')

export function islandOf({ params, fields, world }: Named): Island {
  const island = world.islands.get(Number(params.islandId ?? fields.islandId))
  return island && !island.dismissed ? island : refuse(STATUS.refused, '群不存在')
}

/** The island, when the user holds one of these permissions in it. */
export function islandFor(call: Named, permission: number) {
  const island = islandOf(call)
  return may(island, call.user?.uid ?? 0, permission) ? island : noPermission()
}

/** The channel with its island, when the user holds one of these permissions in it. */
export function channelFor({ params, fields, world, user }: Named, permission: number) {
  const found = world.channel(Number(params.channelId ?? fields.channelId))
  if (!found || found.island.dismissed) refuse(STATUS.notFound, '频道不存在')
  return mayIn(found.island, found.channel, user?.uid ?? 0, permission) ? found : noPermission()
}

/** The channel, when the user may see it or could buy access to it. */
export function channelToShow(call: Named) {
  const named = call.world.channel(Number(call.fields.channelId))
  return named?.channel.sale && !named.island.dismissed ? named : channelFor(call, PERMISSION.VIEW_CHANNEL)
}

export function memberOf(island: Island, uid: number) {
  return island.members.get(uid) ?? refuse(STATUS.refused, '该用户不在群内')
}
