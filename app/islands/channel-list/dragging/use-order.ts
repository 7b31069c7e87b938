import { nextTick, type Ref } from 'vue'
import { updateSortConfig } from '@/core/channel-order'
import type { Column, OrderChange } from '../column'
import { tellFailure } from '../failure'
import { keyOf } from '../groups'
import { moveEntry, moveGroup, placeMeant, type EntryPlace, type GroupPlace } from './ordering'

const MOVE_TIME = 200

/** Changes the order of the column; what the service refuses goes back. */
export function useOrder(
  { groupList, shownIslandId, orderChanges }: Column,
  scroller: Readonly<Ref<HTMLElement | null>>,
) {
  type Step = OrderChange['steps'][number]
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
    // Moves in an island that the user has left are saved apart from those in this one.
    if (moved.islandId !== shownIslandId.value) void save()
    moved.islandId = shownIslandId.value
    moved.steps.push(step)
    moved.undo.unshift(back)
    orderChanges.add(moved)
  }

  /** Others may have moved something too, so the user's steps are taken in the order that the service has. */
  async function save() {
    const change = moved
    const { islandId, steps, undo } = change
    if (!steps.length) return
    moved = { islandId, steps: [], undo: [] }
    try {
      await updateSortConfig(islandId, (groups) => steps.forEach((step) => step(groups)))
    } catch (error) {
      tellFailure(error, '移动')
      // A list that is still loading must not get the refused moves either.
      steps.length = 0
      if (islandId === shownIslandId.value) await glide(() => undo.forEach((step) => step(groupList.value)))
    } finally {
      orderChanges.delete(change)
    }
  }

  return {
    glide,
    placeGroup(id: number, to: GroupPlace) {
      const former = moveGroup(groupList.value, id, to)
      if (!former) return
      const ids = groupList.value.map((group) => group.id)
      const place = placeMeant(ids, id, former.before)
      keep(
        (groups) => moveGroup(groups, id, place),
        (groups) => moveGroup(groups, id, former),
      )
    },
    placeEntry(key: string, to: EntryPlace) {
      const former = moveEntry(groupList.value, key, to)
      if (!former) return
      const { groupId } = to
      const keys = groupList.value.find(({ id }) => id === groupId)!.channelList.map(keyOf)
      const place = { groupId, ...placeMeant(keys, key, former.before) }
      keep(
        (groups) => moveEntry(groups, key, place),
        (groups) => moveEntry(groups, key, former),
      )
    },
    save,
  }
}
