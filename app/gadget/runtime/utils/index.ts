/** The pages' utility library. */
export * from './addresses'
export * from './times'
export * from './values'
