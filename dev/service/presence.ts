import type { Publisher } from './broker'
import { ITEM } from './codes'
import { leaveVoice } from './membership'
import { memberRecord, onlineCount } from './records'
import type { Account } from './types'
import { perWorld, type World } from './world'

/** Tells every island of the user how the user now appears. */
export function publishPresence(world: World, publish: Publisher, account: Account) {
  for (const island of world.islandsOf(account.uid)) {
    publish.island(island, ITEM.onlineStatus, {
      ...memberRecord(world, island, account.uid),
      userId: account.uid,
      onlineMemberCount: onlineCount(world, island),
      memberCount: island.members.size,
    })
  }
}

const DESKTOP = 1
/** A client that is only connecting again keeps its place in the voice channel. */
const RECONNECTION_MS = 10_000
/** Who has lost the connection a moment ago, with what waits for the client to come back. */
const away = perWorld(() => new Map<number, (() => void)[]>())

/** Tells a client that is only connecting again as soon as it is back. Gives whether there is one. */
export function tellOnReturn(world: World, uid: number, tell: () => void): boolean {
  const waiting = away(world).get(uid)
  waiting?.push(tell)
  return waiting !== undefined
}

/** A user is online while one of the user's clients is connected to the broker. */
export function presenceChanged(world: World, publish: Publisher, uid: number, connected: boolean) {
  const account = world.accounts.get(uid)
  if (!account) return
  account.device = connected ? DESKTOP : 0
  publishPresence(world, publish, account)
  const waiting = away(world).get(uid) ?? []
  away(world).delete(uid)
  if (connected) return waiting.forEach((tell) => tell())
  away(world).set(uid, waiting)
  setTimeout(() => {
    if (away(world).get(uid) !== waiting) return
    away(world).delete(uid)
    leaveVoice(world, publish, uid)
  }, RECONNECTION_MS).unref()
}
