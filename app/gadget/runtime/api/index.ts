/** The calls that more than one gadget page makes; those of one page lie with it. */
export * from './common'
export * from './files'
export * from './games'
export * from './islands'
export * from './points'
export * from './posts'
export * from './users'
