/** The state that all gadget pages have, with the functions that change it. A page keeps its own beside its views. */
export * from './common'
export * from './points'
export * from './user'
