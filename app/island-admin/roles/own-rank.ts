import { store } from '@/core/store'
import type { Role } from '@/core/types'

const { island: state } = store.state

/** Whether the user may change a role, and give it to others. */
export const ranksAbove = ({ level = 0 }: Role) => state.isOwner || (state.member.userMaxLevel ?? 0) > level

/** The user's own rank moves with the number of roles below it. */
export function shiftOwnLevel(by: number): void {
  const { member, island } = state
  store.commit('UPDATE_MEMBER', { ...member, userMaxLevel: (member.userMaxLevel ?? 0) + by })
  void store.dispatch('FETCH_ISLAND_INFO', { islandId: island.id ?? 0 }).catch(() => {})
}
