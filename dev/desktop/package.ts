/** The stand-in as the package `electron`, which a built release imports. */
import './control'
export * from './electron'
