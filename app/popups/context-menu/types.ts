import type { ContextMenuItem } from '@/core/popups/openers'

/** An entry that one of the components here draws, with the data that its kind needs. */
export type TypedItem<Data> = Omit<Exclude<ContextMenuItem, string>, 'data'> & { data?: Data }
