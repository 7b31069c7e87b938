import type { Publisher } from './broker'
import { ITEM } from './codes'
import { leaveVoice } from './membership'
import { memberRecord, onlineCount } from './records'
import type { Account } from './types'
import type { World } from './world'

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

/** A user is online while one of the user's clients is connected to the broker. */
export function presenceChanged(world: World, publish: Publisher, uid: number, connected: boolean) {
  const account = world.accounts.get(uid)
  if (!account) return
  account.device = connected ? DESKTOP : 0
  publishPresence(world, publish, account)
  if (connected) return
  setTimeout(() => {
    if (account.device !== DESKTOP) leaveVoice(world, publish, uid)
  }, RECONNECTION_MS).unref()
}
