/** One outage is one retry: a list tries again along with the record that stands in it or around it. */
import type { InjectionKey } from 'vue'

/** Asks once more for what the list around a record could not load. */
export const RETRY_LIST: InjectionKey<() => void> = Symbol('retry')
/** Whether the user has tried again to load the record around a list. */
export const WAS_RETRIED: InjectionKey<() => boolean> = Symbol('retried')
