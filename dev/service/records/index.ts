/** The service's records as clients read them, made from what the world remembers. */
export * from './people'
export * from './islands'
export * from './messages'
export * from './sales'
