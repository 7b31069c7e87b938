import { nextTick, type Ref } from 'vue'
import { updateSortConfig } from '@/core/channel-order'
import type { ChannelGroup } from '@/core/types'
import type { Column } from '../column'
import { tellFailure } from '../failure'
import { moveEntry, moveGroup, type EntryPlace, type GroupPlace } from './ordering'

const MOVE_TIME = 200

/** Changes the order of the column; what the service refuses goes back. */
export function useOrder({ groupList, shownIslandId }: Column, scroller: Readonly<Ref<HTMLElement | null>>) {
  type Step = (groups: ChannelGroup[]) => unknown
  /** What the user has moved since the last save, and the way back. */
  let moved = { islandId: 0, steps: [] as Step[], undo: [] as Step[] }

  /** Lets the rows glide to where a change puts them. */
  async function glide(change: () => unknown) {
    const rows = [...(scroller.value?.querySelectorAll('.header, [data-key]') ?? [])]
    const tops = rows.map((row) => row.getBoundingClientRect().top)
    change()
    await nextTick()
    const duration = matchMedia('(prefers-reduced-motion: reduce)').matches ? 0 : MOVE_TIME
    for (const [index, row] of rows.entries()) {
      const way = row.isConnected ? tops[index]! - row.getBoundingClientRect().top : 0
      if (way) row.animate([{ translate: `0 ${way}px` }, {}], { duration, easing: 'ease-out' })
    }
  }

  function keep(step: Step, back: Step) {
    // Those of an island that was left are saved there.
    if (moved.islandId !== shownIslandId.value) void save()
    moved.islandId = shownIslandId.value
    moved.steps.push(step)
    moved.undo.unshift(back)
  }

  /** Others may have moved something too, so the user's steps are taken in the order that the service has. */
  async function save() {
    const { islandId, steps, undo } = moved
    if (!steps.length) return
    moved = { islandId, steps: [], undo: [] }
    try {
      await updateSortConfig(islandId, (groups) => steps.forEach((step) => step(groups)))
    } catch (error) {
      tellFailure(error, '移动')
      if (islandId === shownIslandId.value) await glide(() => undo.forEach((step) => step(groupList.value)))
    }
  }

  return {
    glide,
    placeGroup(id: number, to: GroupPlace) {
      const former = moveGroup(groupList.value, id, to)
      if (former)
        keep(
          (groups) => moveGroup(groups, id, to),
          (groups) => moveGroup(groups, id, former),
        )
    },
    placeEntry(key: string, to: EntryPlace) {
      const former = moveEntry(groupList.value, key, to)
      if (former)
        keep(
          (groups) => moveEntry(groups, key, to),
          (groups) => moveEntry(groups, key, former),
        )
    },
    save,
  }
}
