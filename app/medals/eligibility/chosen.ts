import { computed, reactive, type Ref } from 'vue'
import type { IslandMember } from '@/core/types'

export interface ChosenRole {
  roleId: number
  roleName: string
  roleColor?: string
  roleFancyColor?: string
}

/** The members who may claim a medal: those whom the service lists, with the changes that are not saved yet. */
export function useCandidates(stored: Readonly<Ref<IslandMember[]>>) {
  const added = reactive(new Map<number, IslandMember>())
  const removed = reactive(new Set<number>())
  return {
    members: computed(() => [
      ...[...added.values()].reverse(),
      // Who was added may stand on a later page as well.
      ...stored.value.filter(({ uid }) => !added.has(uid) && !removed.has(uid)),
    ]),
    add(member: IslandMember) {
      removed.delete(member.uid)
      added.set(member.uid, member)
    },
    remove({ uid }: IslandMember) {
      added.delete(uid)
      removed.add(uid)
    },
    changes: () => ({ uids: [...added.keys()].join(), delUids: [...removed].join() }),
  }
}
