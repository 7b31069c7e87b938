/** The service's records, one file a subject. */
export * from './user'
export * from './island'
export * from './channel'
export * from './member'
export * from './message'
export * from './conversation'
export * from './voice'
