/** How a punishment shows: the same for the client and for its pages, which have a client of the service each. */
import { ISLAND_PUNISH_TYPE } from './constants'
import type { Trace } from './requests/outcome'
import type { PunishedMember, Punishment } from './requests/replies'
import type { Id } from './types'

interface Lists {
  bans: (size: number) => Promise<{ list: PunishedMember[] }>
  /** Warnings and mutes of the member. */
  history: () => Promise<{ list: Punishment[] }>
}

export const newPunishment = (
  { type, reason = '', uid }: { type: number; reason?: string; uid: Id },
  { bans, history }: Lists,
): Trace<{ id: number; uid?: number; type?: number; reason?: string }, undefined> =>
  type === ISLAND_PUNISH_TYPE.block
    ? {
        read: async (size) => (await bans(size)).list.map((member) => ({ id: member.uid, uid: member.uid })),
        shown: { uid },
      }
    : { read: async () => (await history()).list, shown: { type, reason } }
