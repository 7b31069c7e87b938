import { useChooser } from '../../runtime/chooser'
import { useViewQuery } from '../../runtime/view'

/** What identity groups are chosen for; the values stand in addresses. */
export const IDGROUP_PAGE_TYPE = {
  /** Who may take part in something new. */
  JOIN: '1',
  /** Who gets more tickets, and how many. */
  CHANCE: '2',
  /** Who may start something in the island; it is saved at once. */
  PUBLISHER: '3',
} as const

export interface RoleTickets {
  roleId: number
  count: number
}

export interface IdGroupChoice<Value = number> {
  /** Whether the choice counts at all. */
  open: boolean
  /** Only those who may take part see it. */
  visible: boolean
  values: Value[]
}

declare module '../../runtime/bus' {
  interface PageEvents {
    /** Empty after a choice that is saved at once. */
    EVENTBUS_SELECT_IDGROUPS: [choice: Partial<IdGroupChoice<number | RoleTickets>>]
  }
}

/**
 * For forms that limit something to identity groups: each function opens the page's route `IdGroup` with what was
 * chosen before, and gives the new choice, or nothing when the user comes back without one.
 */
export function useIdGroups() {
  const choose = useChooser()
  const page = useViewQuery()

  const ask =
    <Value extends number | RoleTickets>(type: string, textOf: (value: Value) => string) =>
    ({ open, visible, values }: IdGroupChoice<Value>) => {
      const { islandId } = page.value
      const before = { open: String(open), visible: String(visible), values: values.map(textOf).join() }
      const route = { name: 'IdGroup', query: { islandId, type, ...before } }
      return choose(route, 'EVENTBUS_SELECT_IDGROUPS') as Promise<IdGroupChoice<Value> | undefined>
    }
  return {
    chooseJoiners: ask<number>(IDGROUP_PAGE_TYPE.JOIN, String),
    chooseTickets: ask<RoleTickets>(IDGROUP_PAGE_TYPE.CHANCE, ({ roleId, count }) => `${roleId}|${count}`),
  }
}
