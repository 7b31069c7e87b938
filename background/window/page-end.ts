import { app } from 'electron'
import { push } from '../messages'

/** How long the page may take to tell the service that the client ends. */
const PATIENCE_MS = 2000

let isAsked = false

/** From now on the program ends, whatever happens. */
export const isEnding = (): boolean => isAsked

/**
 * Whether the window may close for good. Requests of a page that has gone are cut off, so the page ends its work first;
 * it answers with the wish to quit, and one that hangs is not waited for.
 */
export function hasPageEnded(): boolean {
  if (isAsked) return true
  isAsked = true
  push('EVENT_QUIT_APP')
  setTimeout(() => app.quit(), PATIENCE_MS)
  return false
}
