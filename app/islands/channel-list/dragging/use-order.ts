import { nextTick, type Ref } from 'vue'
import type { Column } from '../column'
import { tellFailure } from '../failure'
import { moveEntry, moveGroup, type EntryPlace, type GroupPlace } from './ordering'

const MOVE_TIME = 200

/** Changes the order of the column; what the service refuses goes back. */
export function useOrder(
  { groupList, readOrder, updateSortConfig }: Column,
  scroller: Readonly<Ref<HTMLElement | null>>,
) {
  /** As the user left it: by the time of its saving the column may show what was loaded meanwhile. */
  let order: ReturnType<typeof readOrder> | undefined
  /** The steps that lead back to the order that the service has. */
  let undo: (() => unknown)[] = []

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

  function keep(step: () => unknown) {
    undo.push(step)
    order = readOrder()
  }

  return {
    glide,
    placeGroup(id: number, to: GroupPlace) {
      const former = moveGroup(groupList.value, id, to)
      if (former) keep(() => moveGroup(groupList.value, id, former))
    },
    placeEntry(key: string, to: EntryPlace) {
      const former = moveEntry(groupList.value, key, to)
      if (former) keep(() => moveEntry(groupList.value, key, former))
    },
    async save() {
      if (!order) return
      const saving = updateSortConfig({ order })
      const steps = undo.reverse()
      order = undefined
      undo = []
      try {
        await saving
      } catch (error) {
        tellFailure(error, '移动')
        await glide(() => steps.forEach((step) => step()))
      }
    },
  }
}
